// The operating system, as the backend's clients ask it: what device this is, its HTTP client, its backup.
// A fact that it doesn't have is none; one that it refuses to tell throws. Main thread.
#pragma once

#include <memory>
#include <optional>
#include <string>

class IHttpPlugin;

class ISystem {
 public:
  enum class Fact {
    MANUFACTURER,
    MODEL,
    RELEASE,
    SYSTEM_BLUETOOTH_NAME,
    SECURE_BLUETOOTH_NAME,
    DEVICE_NAME,
    NETWORK_OPERATOR,
    OLD_DEVICE_ID,  // the two ways to the IMEI
    IMEI,
    OLD_SERIAL,  // and to the serial number
    SERIAL,
    VENDOR_IDENTIFIER,
    UDID
  };

  virtual ~ISystem() = default;
  virtual int SdkLevel() const = 0;
  virtual std::optional<std::string> Read(Fact fact) const = 0;
  virtual std::shared_ptr<IHttpPlugin> HttpPlugin() = 0;  // asked only above level 19
  virtual void DataChanged() = 0;                         // for the system's backup of the preferences
};

// Tells the machine's make and the system's version, and nothing that names its owner.
class DesktopSystem final : public ISystem {
 public:
  int SdkLevel() const override { return 0; }
  std::optional<std::string> Read(Fact fact) const override;
  std::shared_ptr<IHttpPlugin> HttpPlugin() override { return nullptr; }
  void DataChanged() override {}
};
