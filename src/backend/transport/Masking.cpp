#include "backend/Masking.h"

#include "framework/Json.h"
#include "framework/StringExtensions.h"

namespace {

JsonValue Masked(const JsonValue& value) {
  if (!value.IsArray() && !value.IsObject()) return value;
  JsonValue masked = value.IsArray() ? JsonValue::Array() : JsonValue::Object();
  for (auto& item : value.Items()) masked.Add(Masked(item));
  for (auto& [name, member] : value.Members())
    masked.Set(name, Masking::IsSecret(name) && !member.IsNone() ? Masking::Mask : Masked(member));
  return masked;
}

}  // namespace

bool Masking::IsSecret(std::string_view name) {
  // The ids of a device are its password.
  static constexpr std::string_view Credentials[] = {"facebooksignedrequest", "guid", "androidid",
                                                     "idforvendor",           "udid", "credentialvalue",
                                                     "authorization"};
  const std::string lower = StringExtensions::Lower(name);
  return lower.find("token") != lower.npos || std::ranges::count(Credentials, lower) > 0;
}

std::string Masking::Url(std::string_view url) {
  const std::size_t query = url.find('?');
  std::string masked(url.substr(0, query));
  for (std::size_t at = query; at != url.npos;) {
    const std::size_t end = url.find('&', at + 1);
    const std::string_view argument = url.substr(at, end - at);  // with its "?" or "&"
    const std::size_t equals = argument.find('=');
    if (equals != argument.npos && IsSecret(argument.substr(1, equals - 1)))
      masked.append(argument.substr(0, equals + 1)).append(Mask);
    else
      masked.append(argument);
    at = end;
  }
  return masked;
}

std::string Masking::Body(const std::string& body, bool indented) {
  std::string error;
  const JsonValue document = JsonValue::Parse(body, &error);
  return error.empty() ? Masked(document).Write(indented) : body;
}
