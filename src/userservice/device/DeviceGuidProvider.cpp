/*
 * Gives the device's GUID, which is made at random once and then read from storage. GetDeviceGuid
 * asks Restore first and creates and stores a new GUID only when that finds none.
 */
#include "userservice/DeviceGuidProvider.h"

#include <cstring>

#include "backend/Masking.h"
#include "framework/Guid.h"
#include "platform/Crypto.h"

namespace {

struct DeviceGuid {
  std::string Value;
  void Bind(Fields& f) { f("Value", Value); }
};

std::string NewGuid() {
  GuidBits bits;
  std::memcpy(bits.data(), Crypto::RandomBytes(sizeof bits).data(), sizeof bits);
  return GuidText(bits);
}

}  // namespace

// With the GUID the account is lost, so a file that fails is tried again.
std::optional<std::string> DeviceGuidProvider::Restore() const {
  // Only an exception leads to the second attempt; a file that is absent or holds an empty value
  // ends the search at once.
  for (int attempt = 0; attempt < 2; attempt++) {
    try {
      const auto stored = _storage->RestoreData<DeviceGuid>(StorageKey);
      return stored && !stored->Value.empty() ? std::optional(stored->Value) : std::nullopt;
    } catch (const std::exception& e) {
      _logger->Log(
          LogLevel::Warn,
          fmt::format("IPersistentStorage.RestoreData() failed trying to restore data from file '{}'. "
                      "Error: {}",
                      StorageKey, e.what()));
    }
  }
  return std::nullopt;
}

std::string DeviceGuidProvider::GetDeviceGuid() const {
  if (auto stored = Restore()) return *stored;
  // Has to come before StoreData, which writes under the same key.
  _storage->KeepAside(StorageKey);
  const DeviceGuid guid{NewGuid()};
  _logger->Log(LogLevel::Trace, "New device guid generated " + Masking::Shortened(guid.Value));
  // A failed write is only logged, so the caller still gets a GUID to register with.
  try {
    _storage->StoreData(StorageKey, guid);
  } catch (const std::exception& e) {
    _logger->Log(
        LogLevel::Warn,
        fmt::format("IPersistentStorage.StoreData() failed trying to store data to file '{}'. Error: {}",
                    StorageKey, e.what()));
  }
  return guid.Value;
}
