// Opens popups by name. Each is made from its file in content/UI the first time it is asked for and kept,
// hidden, until a scene change clears it away. The other ways to open a screen: README.md beside this file.
//
//   PopupManager::Instance()->Open(PopupName::CoinStore, CoinStoreOpening{.tabPath = TabPath::MAP});
#pragma once

#include <map>

#include "shell/UIPopupWindow.h"

class PopupManager final : public Component {
 public:
  static constexpr std::string_view PATH = "UI";

  // Made on first use; none when its template is missing.
  static Ref<PopupManager> Instance();
  static bool IsOpen(PopupName popupName);  // makes nothing

  void Open(PopupName popupName, const PopupArgs& args = {}) { OpenDelay(popupName, 0, args); }
  void OpenDelay(PopupName popupName, float delay, const PopupArgs& args = {});
  Ref<UIPopupWindow> GetPopup(PopupName popupName);
  template <class T>
  Ref<T> GetPopup(PopupName popupName) {
    return GetPopup(popupName).template As<T>();
  }
  bool GetPopupExists(PopupName popupName) const;
  void CleanPopups();  // before a scene change

  void OnCreate() override;

 private:
  static inline Once<PopupManager> m_instance;
  std::map<PopupName, Ref<UIPopupWindow>> m_popupDict;
};
