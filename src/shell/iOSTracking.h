// The permission to recognise the player for fitting ads, where the system asks for one: an own popup explains the request,
// three times at most, and the system's prompt follows the third. Every outcome is kept and reported.
#pragma once

#include "engine/Input.h"
#include "framework/CoroutineExecutor.h"
#include "framework/ServiceLocator.h"
#include "platform/AppTracking.h"
#include "shell/UIPopupWindow.h"

class Text;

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

// The popup that explains the request.
class iOSTrackingPopUp final : public UIPopupWindow, public PointerHandler {
 public:
  void ApproveButtonPressed();
  void Close() override;
  void OnClick(const Touch& touch) override;  // links in the text are addresses
  void OnCreate() override;
  void Bind(Fields& f) override;

 private:
  bool _showPassButton = false;
  Ref<SceneObject> passButton;
  Ref<Text> privacyPolicyText;
  LazySLV<IiOSAddsTrackingService> _trackingService;
};

// In the first scene: asks once the consent screens are done.
class iOSHomeSceneFlow final : public Component {
 public:
  void OnStart() override { StartRoutine(AskWhenConsentsAreDone()); }
  void Bind(Fields& f) override;

 private:
  Routine AskWhenConsentsAreDone();
  LazySLV<IAppTracking> _tracking;
  LazySLV<IiOSAddsTrackingService> trackingService;
  std::string PopUpMessage;
};
