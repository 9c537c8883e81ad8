// Explains why the game would like to recognise the player, before the system asks. The tracking service
// opens it, and hears how it was closed.
#pragma once

#include "engine/Input.h"
#include "framework/ServiceLocator.h"
#include "shell/UIPopupWindow.h"

class IiOSAddsTrackingService;
class Text;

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
