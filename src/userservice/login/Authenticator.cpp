#include "userservice/Authenticator.h"

#include "engine/Enum.h"
#include "framework/StringExtensions.h"

std::int32_t Authenticator::GetPersistentHash() const {
  const auto hashOf = [](std::string_view text) {
    return std::uint32_t(StringExtensions::GetPersistentHash(text));
  };
  std::uint32_t hash = hashOf(EnumName(kind));
  for (auto* text : {&ClientType, &Token}) hash = hash * 397 ^ (*text ? hashOf(**text) : 0);
  return std::int32_t(hash);
}

std::string Authenticator::FullName(Kind kind) {
  return "UserService.Authenticators." + std::string(EnumName(kind));
}
