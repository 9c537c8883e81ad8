#include "shell/widgets/UITab.h"

#include "shell/UIPopupWindow.h"

static const Register<UITab> type;

void UITab::Bind(Fields& f) {
  f("m_content", m_content)("m_followOnEnable", m_followOnEnable)("m_tabId", m_tabId)("m_tab", m_tab);
  f("m_title", m_title)("m_join", m_join)("m_tints", m_tints)("m_defaultTint", m_defaultTint);
  f("m_defaultTitleTint", m_defaultTitleTint)("m_deselectedTint", m_deselectedTint);
  f("m_deselectedTitleTint", m_deselectedTitleTint)("m_disabledTint", m_disabledTint);
  f("m_disabledTitleTint", m_disabledTitleTint);
}

void UITab::OnStart() { Get<Toggle>()->onChange.Add(*this, &UITab::RefreshState); }

void UITab::OnEnable() {
  if (m_followOnEnable) ToggleContent(Get<Toggle>()->on);
}

void UITab::ToggleContent(bool state) {
  if (!m_content) return;
  if (state)
    m_content->Open();
  else
    m_content->Close();
}

void UITab::RefreshState(bool state) {
  if (m_join) m_join->SetEnabled(state);
  if (m_tints) {
    const bool usable = Get<Toggle>()->interactable;
    if (m_tab) m_tab->color = !usable ? m_disabledTint : state ? m_defaultTint : m_deselectedTint;
    if (m_title)
      m_title->color = !usable ? m_disabledTitleTint : state ? m_defaultTitleTint : m_deselectedTitleTint;
  }
  ToggleContent(state);
}
