// The popup that asks for the name that boards and clans show. Whoever opens it says first how to go on with
// the name; that happens when the backend has taken it, long after the popup has closed.
#pragma once

#include <string>

#include "engine/Callback.h"
#include "framework/ServiceLocator.h"
#include "shell/UIPopupWindow.h"

class Button;
class CanvasGroup;
class IInternetConnectivity;
class ILoginService;
class InputField;

class UISetName final : public UIPopupWindow {
 public:
  void SetCallback(Callback<const std::string&> callback) { m_callback = std::move(callback); }
  void Open(float delay = 0, const PopupArgs& args = {}) override;  // only online and logged in
  void Close() override;
  void OnValueChanged(const std::string& text);
  void OnDoneButton();

  void OnCreate() override;
  void Bind(Fields& f) override;

 private:
  static constexpr std::size_t ShortestName = 3;  // UTF-16 units

  void OnEndEdit();
  void SetButtonGroupActive(bool state);

  Ref<CanvasGroup> m_buttonGroup;
  Ref<InputField> m_nameInput;
  Ref<Button> _doneButton;
  LazySLV<ILoginService> _loginService;
  LazySLV<IInternetConnectivity> _internetConnectivity;
  Callback<const std::string&> m_callback;
};
