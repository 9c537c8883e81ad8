// One record of any type, or none: what a popup is opened with, what a row of a list shows. Who gets one
// asks for the type that it knows; another type is a mistake of ours, and is logged with both names.
//
//   PopupManager::Instance()->Open(PopupName::GenericPopUp, UIGenericPopUpArg{.titleTag = "SHOP"});
//   if (auto* texts = args.As<UIGenericPopUpArg>()) …
#pragma once

#include <any>
#include <string_view>

#include "engine/Enum.h"
#include "engine/Log.h"

class AnyRecord {
 public:
  AnyRecord() = default;
  template <class Record>
  requires(std::is_class_v<Record> && !std::is_same_v<Record, AnyRecord>) AnyRecord(Record record)
      : value(std::move(record)), name(TypeName<Record>()) {}

  // None when there is no record, or another.
  template <class Record>
  const Record* As() const {
    const Record* record = std::any_cast<Record>(&value);
    if (!record && value.has_value()) LogError("{} was given where {} is wanted", name, TypeName<Record>());
    return record;
  }
  template <class Record>
  Record Or(Record fallback = {}) const {
    const Record* record = As<Record>();
    return record ? *record : fallback;
  }

 private:
  std::any value;
  std::string_view name;
};
