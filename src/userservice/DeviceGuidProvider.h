// The GUID by which the backend knows this installation, and so the device's account. It is drawn once and
// lives in a file.
#pragma once

#include "backend/ILogger.h"
#include "backend/PersistentStorage.h"

class DeviceGuidProvider {
 public:
  static constexpr const char* StorageKey = "UserService.DeviceAuthenticationContext";

  DeviceGuidProvider(std::shared_ptr<PersistentStorage> storage, std::shared_ptr<ILogger> logger)
      : _storage(std::move(storage)), _logger(std::move(logger)) {}
  std::string GetDeviceGuid() const;

 private:
  std::optional<std::string> Restore() const;

  std::shared_ptr<PersistentStorage> _storage;
  std::shared_ptr<ILogger> _logger;
};
