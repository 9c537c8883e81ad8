#include "shell/login/JwtExtractor.h"

#include "framework/Base64.h"
#include "framework/HybridDebug.h"
#include "framework/Json.h"

std::optional<std::string> JwtExtractor::ExtractUserId(const std::string& jwt) {
  const std::size_t first = jwt.find('.'), last = jwt.rfind('.');
  std::string payload = first == last ? "" : jwt.substr(first + 1, last - first - 1);
  std::ranges::replace(payload, '-', '+');
  std::ranges::replace(payload, '_', '/');
  payload.append((4 - payload.size() % 4) % 4, '=');
  const JsonValue claims = JsonValue::Parse(Base64::Decode(payload).value_or(""));
  if (std::string id = claims["userId"].Text(); !id.empty()) return id;
  HybridDebug::Log(DebugLogType::Log, "Could not decode user id from JWT. {}",
                   claims.IsObject() ? "It has no such claim." : "It is malformed.");
  return std::nullopt;
}
