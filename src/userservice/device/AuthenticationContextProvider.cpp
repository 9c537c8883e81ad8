/*
 * Collects the facts about the device into one JSON object, whose names match the keys of the
 * endpoint rows. Platform ids come first, then the advertising id, which is awaited, then the
 * common facts and the GUID. The finished object is kept in built and handed out by later calls.
 * Optional facts go through GetSafe, which turns an exception into a warning and a null.
 */
#include "userservice/device/AuthenticationContextProvider.h"

#include "backend/Masking.h"
#include "engine/Device.h"
#include "framework/StringExtensions.h"
#include "platform/AppTracking.h"
#include "platform/System.h"
#include "userservice/calls/UserServiceApi.h"

namespace {

using enum ISystem::Fact;

// Without its maker's name in front.
std::optional<std::string> GetModel(const ISystem& system) {
  const auto model = system.Read(MODEL), maker = system.Read(MANUFACTURER);
  // A model longer than its maker's name is also what keeps the substr below in range, as it
  // starts one past that name.
  if (!model || !maker || model->size() <= maker->size()) return model;
  // The extra 1 skips the separator: "Acme One" by "ACME" gives "One".
  return StringExtensions::SameIgnoringCase(model->substr(0, maker->size()), *maker)
             ? model->substr(maker->size() + 1)
             : model;
}

// An empty Bluetooth name counts as missing and the next source is tried; the last one is returned
// as it is.
std::optional<std::string> GetName(const ISystem& system) {
  for (auto fact : {SYSTEM_BLUETOOTH_NAME, SECURE_BLUETOOTH_NAME})
    if (auto name = system.Read(fact); name && !name->empty()) return name;
  return system.Read(DEVICE_NAME);
}

}  // namespace

AuthenticationContextProvider::AuthenticationContextProvider(ClientPlatform platform,
                                                             std::shared_ptr<ISystem> system,
                                                             std::shared_ptr<IAppTracking> appTracking,
                                                             std::shared_ptr<DeviceGuidProvider> guids,
                                                             std::shared_ptr<ILogger> logger)
    : platform(platform),
      _system(std::move(system)),
      _appTracking(std::move(appTracking)),
      _guids(std::move(guids)),
      _logger(std::move(logger)) {}

IPromise<JsonValue> AuthenticationContextProvider::GetAuthenticationContextAsync() {
  // On the web nothing is gathered and built stays none, which is what the caller gets.
  if (!built.IsNone() || platform == ClientPlatform::Web) co_return built;
  JsonValue facts;
  AddPlatformFacts(facts);
  // A refusal or failure leaves the key out, and the request then carries null for it, so
  // registration and login go on without an advertising id.
  try {
    const std::string id = co_await GetAdvertisingIdAsync();
    facts.Set("idForAdvertiser", id);
  } catch (const std::exception& e) {
    Warn("advertisingId", e);
  }
  AddCommonFacts(facts);
  facts.Set("guid", _guids->GetDeviceGuid());
  // Stored only when all is gathered: if an exception ends the call earlier, built stays none and
  // the next call starts afresh.
  co_return built = std::move(facts);
}

// idForVendor, udid and androidId are read without GetSafe, so an exception from one of them fails
// the whole context. The imei and serialNumber may be missing.
void AuthenticationContextProvider::AddPlatformFacts(JsonValue& facts) const {
  if (platform == ClientPlatform::Ios) facts.Set("idForVendor", TextOrNull(_system->Read(VENDOR_IDENTIFIER)));
  if (platform == ClientPlatform::Windows) facts.Set("udid", TextOrNull(_system->Read(UDID)));
  if (platform != ClientPlatform::Android) return;
  // Android reads these ids in another way from API level 26 on: level 25 takes OLD_DEVICE_ID and
  // OLD_SERIAL, level 26 takes IMEI and SERIAL.
  const bool old = _system->SdkLevel() < 26;
  facts.Set("imei", GetSafe("imei", [&] { return _system->Read(old ? OLD_DEVICE_ID : IMEI); }));
  facts.Set("serialNumber",
            GetSafe("serialNumber", [&] { return _system->Read(old ? OLD_SERIAL : SERIAL); }));
  // The engine's id, not the system's: it is one for each data folder, so players of one machine stay apart.
  const std::string id = Device::UniqueId();
  _logger->Log(LogLevel::Info, "=== Using CustomAndroidDeviceInfoProvider " + Masking::Shortened(id));
  facts.Set("androidId", id);
}

void AuthenticationContextProvider::AddCommonFacts(JsonValue& facts) const {
  const auto add = [&](const char* name, auto read) { facts.Set(name, GetSafe(name, read)); };
  add("carrier", [&] { return _system->Read(NETWORK_OPERATOR); });
  add("deviceManufacturerName", [&] { return _system->Read(MANUFACTURER); });
  add("deviceModelName", [&] { return GetModel(*_system); });
  add("deviceName", [&] { return GetName(*_system); });
  add("osVersion", [&] { return _system->Read(RELEASE); });
  facts.Set("osName", Calls().osName);
  // True only for a local network; a mobile connection or none gives false. Like the rest it is
  // kept for the run, so a later change of network doesn't show.
  facts.Set("wifi", Device::Network() == Reachability::LOCAL);
}

// Makes a promise of the callback. The lambda holds the promise too, so it lives until the answer
// comes, even after this method has returned.
IPromise<std::string> AuthenticationContextProvider::GetAdvertisingIdAsync() const {
  auto promise = NewPromise<std::string>();
  _appTracking->RequestAdvertisingId(
      [promise](const std::string& id, bool enabled, const std::string& error) {
        if (error.empty() && enabled) return promise->Resolve(id);
        // An empty error here means that tracking is switched off; otherwise the platform's own
        // text is passed on.
        promise->Fail(
            InvalidOperationException(error.empty() ? "User has disabled advertising tracking" : error));
      });
  return promise;
}

JsonValue AuthenticationContextProvider::GetSafe(
    const char* name, const std::function<std::optional<std::string>()>& read) const {
  try {
    return TextOrNull(read());
  } catch (const std::exception& e) {
    Warn(name, e);
    return {};
  }
}

void AuthenticationContextProvider::Warn(const char* fact, const std::exception& error) const {
  _logger->Log(LogLevel::Warn, fmt::format("Failed to get {}. Reason: {}", fact, error.what()));
}
