// The backend's token for this installation, which a registration hands out: in the secure storage, with a
// copy in memory. When the storage fails, that is logged and the copy stays as it was. Main thread.
#pragma once

#include "backend/ILogger.h"
#include "backend/SecureStorage.h"

class InstallationTokenProvider {
 public:
  static constexpr const char* StorageKey = "UserService.InstallationToken";

  InstallationTokenProvider(std::shared_ptr<ISecureStorage> storage, std::shared_ptr<ILogger> logger)
      : _storage(std::move(storage)), _logger(std::move(logger)) {}

  std::optional<std::string> GetInstallationToken();  // never an empty one
  void StoreInstallationToken(const std::optional<std::string>& token);
  void RemoveInstallationToken();

 private:
  void Try(const char* what, const std::function<void()>& work);

  std::shared_ptr<ISecureStorage> _storage;
  std::shared_ptr<ILogger> _logger;
  std::string copy;
};
