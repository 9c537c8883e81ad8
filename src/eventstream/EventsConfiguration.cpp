/*
 * Merges an event with its definition into a new event, defined fields first, and finds
 * definitions by name.
 */
#include "eventstream/EventsConfiguration.h"

namespace eventstream {

namespace {
std::string Shown(const JsonValue& value) {
  return value.Type() == JsonValue::Kind::TEXT ? value.Text() : value.Write();
}
}  // namespace

Event EventDefinition::Enrich(const Event& event, const IAmbientContext& context,
                              std::string_view advice) const {
  JsonValue rich = JsonValue::Object();
  for (auto& field : Fields) {
    // An empty slot counts as no value, which also keeps the uses of field below from a null
    // pointer.
    JsonValue value = field ? field->Supply(context) : JsonValue();
    // Leaves the name free, so the event may bring its own value for a dynamic or evaluated field.
    if (value.IsNone()) continue;
    if (rich.Has(field->Name)) throw ArgumentException(field->Name, "is defined twice");
    rich.Set(field->Name, std::move(value));
  }
  for (auto& [key, value] : event.Fields.Members()) {
    if (value.IsNone()) continue;
    const JsonValue* defined = rich.Find(key);
    if (!defined)
      rich.Set(key, value);
    else if (*defined != value)
      throw InvalidOperationException(
          fmt::format("Trying to replace '{}': '{}' -> '{}'{}", key, Shown(*defined), Shown(value), advice));
  }
  return {event.Name, std::move(rich)};
}

const EventDefinition& EventsConfiguration::Known(const std::string& name) const {
  auto found = AllEvents.find(name);
  if (found == AllEvents.end()) throw ArgumentException("event", "Unknown event " + name);
  return found->second;
}

}  // namespace eventstream
