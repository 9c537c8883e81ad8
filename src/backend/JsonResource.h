// A record of settings that the build ships as a JSON file, and that the game can't start without.
#pragma once

#include "engine/Resources.h"
#include "framework/Exception.h"
#include "framework/Json.h"

template <class T>
T ReadJsonResource(const std::string& path) {  // without ".json"; throws when it is missing or unreadable
  T record;
  std::string error = "it is missing";
  const auto text = Resources::Bytes(path + ".json");
  if (!text || !FromJson(*text, record, &error)) throw FileException(path + " can't be read: " + error);
  return record;
}
