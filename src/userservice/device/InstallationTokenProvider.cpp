#include "userservice/InstallationTokenProvider.h"

#include <fmt/core.h>

void InstallationTokenProvider::Try(const char* what, const std::function<void()>& work) {
  try {
    work();
  } catch (const std::exception& e) {
    _logger->Log(LogLevel::Warn, fmt::format("Failed to {} SecureStorage. Error: {}", what, e.what()));
  }
}

std::optional<std::string> InstallationTokenProvider::GetInstallationToken() {
  if (copy.empty()) Try("get InstallationToken from", [&] { copy = _storage->Get(StorageKey).value_or(""); });
  return copy.empty() ? std::nullopt : std::optional(copy);
}

void InstallationTokenProvider::StoreInstallationToken(const std::optional<std::string>& token) {
  Try("set InstallationToken to", [&] {
    _storage->Set(StorageKey, token.value_or(""));
    copy = token.value_or("");
  });
}

void InstallationTokenProvider::RemoveInstallationToken() {
  Try("remove InstallationToken from", [&] {
    _storage->Remove(StorageKey);
    copy.clear();
  });
}
