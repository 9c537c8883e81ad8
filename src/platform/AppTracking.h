// The system's permission to recognise a player across apps, and the identifier that comes with it. Desktops
// know no such permission: there the answer is never determined, there is no identifier, and a request does
// nothing.
#pragma once

#include <functional>
#include <string>

enum class TrackingStatus { NOT_DETERMINED, RESTRICTED, DENIED, AUTHORIZED };

class IAppTracking {
 public:
  virtual ~IAppTracking() = default;
  virtual bool HasPrompt() const = 0;  // the system asks the player
  virtual TrackingStatus Status() const = 0;
  virtual std::string AdvertisingIdentifier() const = 0;
  virtual void RequestAuthorization(std::function<void(TrackingStatus)> done) = 0;  // the system's own prompt
  // The advertising id of devices that give it without a prompt.
  using IdAnswer = std::function<void(const std::string& id, bool trackingEnabled, const std::string& error)>;
  virtual void RequestAdvertisingId(IdAnswer answer) = 0;
};

class NoAppTracking final : public IAppTracking {
 public:
  bool HasPrompt() const override { return false; }
  TrackingStatus Status() const override { return TrackingStatus::NOT_DETERMINED; }
  std::string AdvertisingIdentifier() const override { return {}; }
  void RequestAuthorization(std::function<void(TrackingStatus)>) override {}
  void RequestAdvertisingId(IdAnswer answer) override {
    answer({}, false, "this system has no advertising id");
  }
};
