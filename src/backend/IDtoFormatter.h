// Turns the records of requests and answers into JSON and back: the fields that Bind names, in its order,
// absent ones as null. Its errors name the type and never quote the text, which may hold a secret. Any
// thread.
#pragma once

#include "framework/Exception.h"
#include "framework/Json.h"

struct DtoFormatterException : Exception {
  using Exception::Exception;
};

class IDtoFormatter {
 public:
  virtual ~IDtoFormatter() = default;

  template <class T>
  std::string Serialize(const T& value) const {
    return Write(*TypeOf<T>(), &value);
  }
  // None for the text "null".
  template <class T>
  std::optional<T> Deserialize(std::string_view text) const {
    const JsonValue document = Parse(text, TypeName<T>());
    if (document.IsNone()) return std::nullopt;
    T value{};
    Read(*TypeOf<T>(), &value, document, TypeName<T>());
    return value;
  }
  // Of an object or an array that a record holds as it came.
  template <class T>
  T Cast(const JsonValue& document) const {
    if constexpr (!std::same_as<T, JsonValue>) MustHoldMembers(document, TypeName<T>());
    T value{};
    Read(*TypeOf<T>(), &value, document, TypeName<T>());
    return value;
  }

 protected:
  virtual std::string Write(const ValueType& type, const void* value) const = 0;
  virtual JsonValue Parse(std::string_view text, std::string_view target) const = 0;
  virtual void Read(const ValueType& type, void* value, const JsonValue& from,
                    std::string_view target) const = 0;

 private:
  static void MustHoldMembers(const JsonValue& document, std::string_view target);
};

class JsonDtoFormatter final : public IDtoFormatter {
  std::string Write(const ValueType& type, const void* value) const override;
  JsonValue Parse(std::string_view text, std::string_view target) const override;
  void Read(const ValueType& type, void* value, const JsonValue& from,
            std::string_view target) const override;
};
