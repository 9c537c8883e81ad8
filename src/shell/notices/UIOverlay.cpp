#include "shell/UIOverlay.h"

#include <algorithm>

#include "engine/Graphic.h"
#include "engine/Time.h"
#include "fx/FxLanguage.h"
#include "shell/PopupManager.h"

static const Register<UIOverlay> type;
static const Register<UIFloatingText> floatingType;

namespace {
void OpenOverlay(const UIOverlayOpening& opening) {
  if (auto popups = PopupManager::Instance()) popups->Open(PopupName::UIOverlay, opening);
}
}  // namespace

void UIOverlay::ShowSpinWheel() { OpenOverlay({.spinWheel = true}); }
void UIOverlay::HideSpinWheel() { OpenOverlay({.spinWheel = false}); }
bool UIOverlay::Spins() {
  return PopupManager::IsOpen(PopupName::UIOverlay) &&
         PopupManager::Instance()->GetPopup<UIOverlay>(PopupName::UIOverlay)->m_spinWheelActive;
}
void UIOverlay::ShowFloatingText(const std::string& key, const FloatingText& text) {
  OpenOverlay({.key = key, .text = text});
}
void UIOverlay::ShowFloatingTextOnce(const std::string& key) {
  const auto rising = FindAll<UIFloatingText>();
  if (std::ranges::none_of(rising, [&](auto& text) { return text->Key() == key; })) ShowFloatingText(key);
}
void UIOverlay::ShowGenericServerError() {
  ShowFloatingText("GENERIC_SERVER_ERROR", {.color = Color(1, 0, 0, 1)});
}

void UIOverlay::Bind(Fields& f) {
  UIPopupWindow::Bind(f);
  f("m_spinWheel", m_spinWheel)("m_floatingTextTemplate", m_floatingTextTemplate)("m_fadeDuration",
                                                                                  m_fadeDuration);
}

void UIOverlay::Open(float delay, const PopupArgs& args) {
  Owner()->SetLast();
  Owner()->SetActive(true);
  UIPopupWindow::Open(delay, args);
  m_floatingTextTemplate->Owner()->SetActive(false);
  const auto opening = args.Or<UIOverlayOpening>();
  if (opening.spinWheel) ShowSpinWheelInternal(*opening.spinWheel);
  if (!opening.key.empty()) ShowFloatingTextInternal(opening.key, opening.text);
  if (!m_spinWheelActive) m_spinWheel->Owner()->SetActive(false);
}

void UIOverlay::Close() {
  UIPopupWindow::Close();
  Owner()->SetActive(false);
}

// ---- The spinner

void UIOverlay::ShowSpinWheelInternal(bool state) {
  m_spinWheelActive = m_spinIsFading = state;
  m_spinStart = Time::Real();
  m_spinWheel->taps = state;
  m_spinWheel->alpha = 0;
  if (state) m_spinWheel->Owner()->SetActive(true);
}

void UIOverlay::OnUpdate() {
  if (!m_spinIsFading) return;
  const float t = float(Time::Real() - m_spinStart) / m_fadeDuration;
  m_spinWheel->alpha = Clamp01(t);
  m_spinIsFading = t < 1;
}

// ---- Messages

void UIOverlay::ShowFloatingTextInternal(const std::string& key, const FloatingText& text) {
  std::erase_if(m_pool, [](auto& finished) { return !finished; });
  Ref<UIFloatingText> message;
  if (m_pool.empty()) {
    message = Instantiate(m_floatingTextTemplate, m_floatingTextTemplate->Owner()->Parent());
  } else {
    message = m_pool.front();
    m_pool.erase(m_pool.begin());
  }
  message->Init(key, text);
}

void UIFloatingText::Bind(Fields& f) {
  f("m_duration", m_duration)("m_distance", m_distance)("m_fadeTime", m_fadeTime);
}

void UIFloatingText::Init(const std::string& key, const FloatingText& text) {
  auto rect = Owner();
  if (!m_isSetup) {
    m_parentScreen = rect->GetInParents<UIOverlay>();
    m_fxLanguage = rect->GetInChildren<FxLanguage>(true);
    m_fxLanguage->Setup();
    m_startPos = rect->position;
    m_startSize = rect->size;
    m_default = m_fxLanguage->GetColor();
    m_isSetup = true;
  }
  m_startTime = Time::Real();
  m_key = key;

  m_fxLanguage->SetColor(text.color.value_or(m_default));
  if (text.raw)
    m_fxLanguage->SetText(key);
  else
    m_fxLanguage->SetTagTextAndValue(key, text.value);
  if (text.anchor) {
    rect->SetWorldPosition(text.anchor->WorldPosition());
    rect->size = text.anchor->ActualSize();
  } else {
    rect->position = m_startPos;
    rect->size = m_startSize;
  }
  rect->SetActive(true);
  OnUpdate();
}

void UIFloatingText::OnUpdate() {
  if (!m_isSetup) return;
  auto rect = Owner();
  const float t = float(Time::Real() - m_startTime) / m_duration;
  if (t > 1) {
    rect->SetActive(false);
    if (m_parentScreen) m_parentScreen->ReturnToPool(*this);
    return;
  }
  const float up = rect->WorldAngle() + 90, step = Time::RealDelta() * m_distance;
  rect->SetWorldPosition(rect->WorldPosition() + Vec2(Cos(up), Sin(up)) * step);
  SetOpacity(*rect, Clamp01(std::min(t, 1 - t) / m_fadeTime));
}
