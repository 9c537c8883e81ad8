// The shell's small interface components.
#include "engine/Engine.h"
#include "fx/Sounds.h"
#include "fx/WindowFx.h"
#include "shell/AspectRatioRelocateGUI.h"
#include "shell/CheckOnOff.h"
#include "shell/ConfigButton.h"
#include "shell/Loader.h"
#include "shell/TabConfig.h"
#include "shell/UIPopupWindow.h"
#include "shell/UITab.h"

static const Register<AspectRatioRelocateGUI> relocateType;
static const Register<CheckOnOff> checkType;
static const Register<ConfigButton> configButtonType;
static const Register<UITab> tabType;
static const Register<Loader> loaderType;

// ---- AspectRatioRelocateGUI

void AspectRatioRelocateGUI::OnCreate() {
  constexpr float Designed = 6.8f, Share = 0.1f;  // half the height of a 16:9 screen; how much of the rest it moves
  const float extra = Engine::Get().ViewSize().y / 2 - Designed;
  if (extra > 0) Owner()->position.y -= extra * Share * Sign(Owner()->WorldPosition().y);
}

// ---- CheckOnOff

void CheckOnOff::Bind(Fields& f) { f("onOb", onOb)("offOb", offOb); }

void CheckOnOff::Set(bool isOn, bool playsound) {
  if (playsound && Sounds::Instance) Sounds::Instance->Play_Click_Tic();
  onOb->SetActive(isOn);
  offOb->SetActive(!isOn);
}

// ---- ConfigButton

void ConfigButton::Bind(Fields& f) { f("popInOut", popInOut)("Open", &ConfigButton::Open); }

void ConfigButton::Open() {
  if (TabConfig::Instance) TabConfig::Instance->Open();
}
void ConfigButton::PopIn(float delay) { popInOut->Open(delay); }
void ConfigButton::PopOut(float delay) { popInOut->Close(delay); }

// ---- UITab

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
  if (state) m_content->Open();
  else m_content->Close();
}

void UITab::RefreshState(bool state) {
  if (m_join) m_join->SetEnabled(state);
  if (m_tints) {
    const bool usable = Get<Toggle>()->interactable;
    if (m_tab) m_tab->color = !usable ? m_disabledTint : state ? m_defaultTint : m_deselectedTint;
    if (m_title) m_title->color = !usable ? m_disabledTitleTint : state ? m_defaultTitleTint : m_deselectedTitleTint;
  }
  ToggleContent(state);
}
