// The one formatter of IDtoFormatter.h.
#include <fmt/core.h>

#include "backend/IDtoFormatter.h"

namespace {

[[noreturn]] void Refuse(std::string_view target, std::string why) {
  throw DtoFormatterException(fmt::format("Failed to decode {}", target), Exception(std::move(why)));
}

}  // namespace

void IDtoFormatter::MustHoldMembers(const JsonValue& document, std::string_view target) {
  if (document.IsObject() || document.IsArray()) return;
  throw DtoFormatterException(fmt::format("Unable to cast from {} to type {}",
                                          document.IsNone() ? "'null'" : EnumName(document.Type()), target));
}

std::string JsonDtoFormatter::Write(const ValueType& type, const void* value) const {
  try {
    return json::Write(type, value, false);
  } catch (...) {
    throw DtoFormatterException("Failed to encode", ExceptionPtr::Current());
  }
}

JsonValue JsonDtoFormatter::Parse(std::string_view text, std::string_view target) const {
  std::string error;
  JsonValue document = JsonValue::Parse(text, &error);
  if (!error.empty()) Refuse(target, "it is no JSON");
  return document;
}

void JsonDtoFormatter::Read(const ValueType& type, void* value, const JsonValue& from,
                            std::string_view target) const {
  std::string error;  // "place: what stands there"; without a place only the latter
  if (json::Read(type, value, from, &error)) return;
  const std::string place = error.substr(0, error.find(": "));
  const bool placed = (from.IsObject() || from.IsArray()) && place != error && place.find('"') == place.npos;
  Refuse(target, placed ? "a value does not fit at " + place : "it has another shape");
}
