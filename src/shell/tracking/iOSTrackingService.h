// The permission to recognise the player for fitting ads, where the system asks for one: an own popup
// explains the request, three times at most, and the system's prompt follows the third. Every outcome is kept
// and reported.
#pragma once

#include "framework/CoroutineExecutor.h"
#include "framework/ServiceLocator.h"
#include "platform/AppTracking.h"

enum class TrackingConsentType { ZandrimaPopUp, ApplePopUp, Setting };  // who asked

class IiOSAddsTrackingService {
 public:
  virtual ~IiOSAddsTrackingService() = default;
  virtual std::string IDFAStatus() const = 0;  // a name of TrackingStatus; empty before the first check
  virtual std::string IDFA() const = 0;
  virtual void CheckIDFAStatus(const std::string& message) = 0;  // the message goes with every report
  virtual void DisplayUITrackingPopUp() = 0;
  virtual void PopUpClosed() = 0;
  virtual void RequestTracking() = 0;
  virtual bool ShouldShowNativeTrackingPopUp() const = 0;
};

class iOSTrackingService final : public IiOSAddsTrackingService, public Tracked {
 public:
  explicit iOSTrackingService(std::shared_ptr<IAppTracking> tracking) : _tracking(std::move(tracking)) {}
  std::string IDFAStatus() const override { return _status; }
  std::string IDFA() const override { return _idfa; }
  void CheckIDFAStatus(const std::string& message) override;
  void DisplayUITrackingPopUp() override;
  void PopUpClosed() override;
  void RequestTracking() override;
  bool ShouldShowNativeTrackingPopUp() const override;

 private:
  void OnAuthorizationRequestDone(TrackingStatus status);
  void UpdateIDFAStatus();
  Routine LogAndSaveEvents();
  void LogEvent(bool trackingEnabled, TrackingConsentType consentType);

  static constexpr int MostPopUps = 3;
  std::shared_ptr<IAppTracking> _tracking;
  LazySLV<ICoroutineExecutor> coroutineExecutor;
  std::string iOSNativePopUpMessage, _status, _idfa;
  bool _requested = false;  // the system's prompt is open
};
