// A popup that is opened by name through PopupManager: its dimmer and its panel come and go with it.
#pragma once

#include <any>
#include <vector>

#include "shell/PopupName.h"
#include "shell/StackableWindow.h"

class FxFade;
class FxMoveInOutTab;
class FxMoveInOutTabRadial;

// What a popup is opened with; each defines the order and types of its own and ignores the rest.
using PopupArgs = std::vector<std::any>;
template <class T>
T PopupArg(const PopupArgs& args, std::size_t index, T fallback = {}) {
  const T* value = index < args.size() ? std::any_cast<T>(&args[index]) : nullptr;
  return value ? *value : fallback;
}

class UIPopupWindow : public StackableWindow {
 public:
  virtual void Open(float delay = 0, const PopupArgs& args = {});
  virtual void CloseX();  // the close button: with its sound
  virtual void Close();
  void RequestClosing() override { CloseX(); }

  bool IsOpen() const { return m_isOpen; }

  void Bind(Fields& f) override;

  PopupName popupName = PopupName::NONE;

 protected:
  Ref<FxFade> m_fxFadeToBlack;
  Ref<FxMoveInOutTab> m_fxMoveInOut;
  Ref<FxMoveInOutTabRadial> m_fxMoveInOutRadial;
  bool m_hideMapUI = true;  // while it is open
  bool m_stack = true;
  bool m_isOpen = false;
};
