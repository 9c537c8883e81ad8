// A tab: a toggle that opens a popup while it is on, and closes it when another tab is chosen.
#pragma once

#include "engine/Widgets.h"

class UIPopupWindow;

class UITab final : public Component {
 public:
  const std::string& ID() const { return m_tabId; }
  void ToggleContent(bool state);
  void RefreshState(bool state);

  void OnStart() override;
  void OnEnable() override;
  void Bind(Fields& f) override;

 private:
  Ref<UIPopupWindow> m_content;
  bool m_followOnEnable = true;  // opens or closes its content when it appears
  std::string m_tabId;
  Ref<Graphic> m_tab, m_title;
  Ref<Graphic> m_join;  // joins the tab to its page; seen while it is on
  bool m_tints = true;  // false: its looks change by themselves
  Color m_defaultTint, m_defaultTitleTint, m_deselectedTint{0.5f, 0.5f, 0.5f, 1}, m_deselectedTitleTint;
  Color m_disabledTint{0.5f, 0.5f, 0.5f, 1}, m_disabledTitleTint{0.5f, 0.5f, 0.5f, 1};
};
