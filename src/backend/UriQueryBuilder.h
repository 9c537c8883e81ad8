// Addresses with arguments, and the bodies of forms.
//   UriQueryBuilder(url).AppendArgument("name", name).Build()      UriQueryBuilder::From(record)
#pragma once

#include <string>
#include <string_view>

#include "framework/Json.h"
#include "framework/UriUtil.h"

class UriQueryBuilder {
 public:
  explicit UriQueryBuilder(std::string_view baseUri = {}, bool isFormData = false);
  UriQueryBuilder& AppendBaseUri(std::string_view baseUri);  // once
  UriQueryBuilder& AppendArgument(std::string_view key, std::string_view value);
  // One for each member that has a value, in their order; of a list, one for each item.
  UriQueryBuilder& AppendArguments(const JsonValue& members);
  std::string Build() const { return text; }

  // Of a record, or of a map of texts.
  template <class T>
  static std::string From(const T& request, bool isFormData = false) {
    return UriQueryBuilder({}, isFormData).AppendArguments(JsonValue::Parse(ToJson(request))).Build();
  }

 private:
  std::string text;
  bool _isFormData, _hasBaseUri = false, _hasArguments = false;
};
