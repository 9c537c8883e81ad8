#include "backend/HttpRequest.h"

#include <fmt/core.h>

#include "framework/Exception.h"

std::string NameOnTheWire(HttpMethod method) {
  static constexpr const char* Names[] = {"GET", "POST", "PUT", "DELETE", "PATCH", "OPTIONS"};
  if (std::size_t(method) >= std::size(Names))
    throw ArgumentException("Http method", fmt::format("{} not supported.", int(method)));
  return Names[int(method)];
}

HttpRequest& HttpRequest::AddHeader(const std::string& name, std::string value) {
  Headers[name].push_back(std::move(value));
  return *this;
}

HttpRequest& HttpRequest::AddHeaders(const std::string& name, const std::vector<std::string>& values) {
  for (auto& value : values) AddHeader(name, value);
  return *this;
}

HttpRequest& HttpRequest::SetHeader(const std::string& name, std::string value) {
  return SetHeaders(name, {std::move(value)});
}

HttpRequest& HttpRequest::SetHeaders(const std::string& name, std::vector<std::string> values) {
  Headers[name] = std::move(values);
  return *this;
}

HttpRequest& HttpRequest::WithStringContent(std::string utf8, std::string mediaType) {
  Content = RequestContent{std::move(utf8), std::move(mediaType), "utf-8"};
  return *this;
}

HttpRequest& HttpRequest::WithJsonContent(std::string json) {
  return WithStringContent(std::move(json), "application/json");
}

HttpRequest& HttpRequest::WithFormUrlEncodedContent(std::string form) {
  return WithStringContent(std::move(form), "application/x-www-form-urlencoded");
}
