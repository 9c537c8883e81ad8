// The consent that a player gives before the first game, with links to the makers' legal pages. There is no
// way past it but to accept. Afterwards the question of the CCPA follows where it is due, else the title.
#pragma once

#include "backend/ILoginService.h"
#include "engine/Input.h"
#include "framework/ServiceLocator.h"
#include "shell/UIPopupWindow.h"
#include "shell/consent/UIState.h"

class IZandrimaConsentService;
class Text;

class GDPR final : public UIPopupWindow, public PointerHandler {
 public:
  enum class GDPRUIStates { simplified, FullDetails };

  void OnCreate() override;
  void Close() override;
  void RequestClosing() override {}  // the back key is no consent
  void OnClick(const Touch& touch) override;
  void SetActiveState(GDPRUIStates state);
  GDPRUIStates ActiveState() const { return _activeState; }
  void AcceptAndPlay();
  void Bind(Fields& f) override;

 private:
  void OnMoveOut();
  void OpenLink(const std::string& id);

  Ref<Text> _simplifiedText, _detailedText;
  std::vector<UIState> _uiStates;
  GDPRUIStates _activeState = GDPRUIStates::simplified;
  LazySLV<ILoginService> _loginService;
  LazySLV<IZandrimaConsentService> _consentService;
};
