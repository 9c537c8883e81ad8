#include "backend/UriQueryBuilder.h"

#include "framework/Exception.h"

UriQueryBuilder::UriQueryBuilder(std::string_view baseUri, bool isFormData) : _isFormData(isFormData) {
  AppendBaseUri(baseUri);
}

UriQueryBuilder& UriQueryBuilder::AppendBaseUri(std::string_view baseUri) {
  if (_hasBaseUri) throw InvalidOperationException();
  if (baseUri.empty()) return *this;
  _hasBaseUri = true;
  _hasArguments = baseUri.find('?') != baseUri.npos;
  text += baseUri;
  return *this;
}

UriQueryBuilder& UriQueryBuilder::AppendArgument(std::string_view key, std::string_view value) {
  if (std::exchange(_hasArguments, true))
    text += '&';
  else if (_hasBaseUri)
    text += '?';
  text += UriUtil::Encode(key, _isFormData) + "=" + UriUtil::Encode(value, _isFormData);
  return *this;
}

UriQueryBuilder& UriQueryBuilder::AppendArguments(const JsonValue& members) {
  for (auto& [key, member] : members.Members())
    for (auto& value : member.IsArray() ? member.Items() : std::span(&member, 1))
      if (!value.IsNone())
        AppendArgument(key, value.Type() == JsonValue::Kind::TEXT ? value.Text() : value.Write());
  return *this;
}
