// Reads a record from data of another format.
#pragma once

#include "data/records/Record.h"
#include "engine/Log.h"
#include "framework/Json.h"

// None, after a warning, for data that is no such record. Records that hold a list of events held a single
// one in format 0; all others are read as they are.
template <class T>
std::optional<T> MigrateIncompatibleDataFormat(const JsonValue& incomingObject,
                                               std::int64_t incomingVersionData,
                                               std::int64_t expectedVersionData) {
  T record;
  std::string error;
  bool good;
  if constexpr (requires { record.events; }) {
    if (incomingVersionData == 0 && expectedVersionData == 1)
      good = FromJson(incomingObject, record.events.emplace_back(), &error);
    else
      good = FromJson(incomingObject, record, &error);
  } else {
    good = FromJson(incomingObject, record, &error);
  }
  if (good) return record;
  LogWarning("MigrateIncompatibleDataFormat failed the migration of the data: {}", error);
  return {};
}
