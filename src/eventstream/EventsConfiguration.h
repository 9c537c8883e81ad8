// What a host may declare about its events: which there are, for what share of the users they are sent, and
// which of their fields are filled in. Both the processors and the older stream go by it.
#pragma once

#include <map>
#include <memory>
#include <optional>

#include "eventstream/AmbientContext.h"
#include "eventstream/Event.h"
#include "framework/Exception.h"

namespace eventstream {

enum class ConfigFieldType { Bool, String, Int, Long, Float, Double };

struct IFieldDefinition {
  explicit IFieldDefinition(std::string name) : Name(std::move(name)) {}
  virtual ~IFieldDefinition() = default;
  // What it adds to an event by itself; null: nothing.
  virtual JsonValue Supply(const IAmbientContext&) const { return {}; }
  std::string ToString() const { return Name + " : " + Data(); }

  const std::string Name;

 private:
  virtual std::string Data() const = 0;
};
using FieldDefinition = std::shared_ptr<const IFieldDefinition>;

struct StaticFieldDefinition final : IFieldDefinition {
  StaticFieldDefinition(std::string name, std::optional<std::string> value)
      : IFieldDefinition(std::move(name)), Value(std::move(value)) {}
  JsonValue Supply(const IAmbientContext&) const override { return Value ? JsonValue(*Value) : JsonValue(); }
  std::string Data() const override { return Value.value_or(""); }
  const std::optional<std::string> Value;
};

struct DynamicFieldDefinition final : IFieldDefinition {
  DynamicFieldDefinition(std::string name, ConfigFieldType type)
      : IFieldDefinition(std::move(name)), Type(type) {}
  std::string Data() const override { return std::string(EnumName(Type)); }
  const ConfigFieldType Type;
};

struct EvaluatedFieldDefinition final : IFieldDefinition {
  EvaluatedFieldDefinition(std::string name, ConfigFieldType type)
      : IFieldDefinition(std::move(name)), Type(type) {}
  std::string Data() const override { return "Func<" + std::string(EnumName(Type)) + ">"; }
  const ConfigFieldType Type;
};

struct ReferenceFieldDefinition final : IFieldDefinition {
  ReferenceFieldDefinition(std::string name, FieldDefinition referenced)
      : IFieldDefinition(std::move(name)), ReferencedField(std::move(referenced)) {}
  JsonValue Supply(const IAmbientContext& context) const override {
    return context.GetValue(ReferencedField->Name);
  }
  std::string Data() const override { return ReferencedField->ToString(); }
  const FieldDefinition ReferencedField;
};

struct EventDefinition {
  std::vector<FieldDefinition> Fields;
  double Percent = 100;  // of the users
  std::string Name;

  bool Samples(const IAmbientContext& context) const { return Percent > context.UserSeed() % 100; }
  // The defined fields, then the event's own that have a value. An event that contradicts a defined field
  // fails with InvalidOperationException, whose text ends with the advice.
  Event Enrich(const Event& event, const IAmbientContext& context, std::string_view advice = {}) const;
};

struct EventsConfiguration {
  std::map<std::string, EventDefinition> AllEvents;
  std::map<std::string, FieldDefinition> AmbientFieldDefinitions;

  const EventDefinition& Known(const std::string& name) const;  // or ArgumentException
};

struct EventStreamSettings {
  bool IsEnabled = true;
  bool IsSamplingEnabled = true;
};

}  // namespace eventstream
