#include "userservice/DeviceGuidProvider.h"

#include "backend/Masking.h"
#include "platform/Crypto.h"

namespace {

struct DeviceGuid {
  std::string Value;
  void Bind(Fields& f) { f("Value", Value); }
};

std::string NewGuid() {
  std::string bytes = Crypto::RandomBytes(16), text;
  bytes[6] = char((bytes[6] & 0x0f) | 0x40);  // the marks of a random one
  bytes[8] = char((bytes[8] & 0x3f) | 0x80);
  for (std::size_t i = 0; i < bytes.size(); i++)
    text += fmt::format("{}{:02x}", i == 4 || i == 6 || i == 8 || i == 10 ? "-" : "", std::uint8_t(bytes[i]));
  return text;
}

}  // namespace

// With the GUID the account is lost, so a file that fails is tried again.
std::optional<std::string> DeviceGuidProvider::Restore() const {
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
  _storage->KeepAside(StorageKey);
  const DeviceGuid guid{NewGuid()};
  _logger->Log(LogLevel::Trace, "New device guid generated " + Masking::Shortened(guid.Value));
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
