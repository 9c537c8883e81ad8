#include "shell/UIOverlay.h"

#include "engine/Graphic.h"
#include "engine/Time.h"
#include "fx/FxLanguage.h"
#include "shell/PopupManager.h"

static const Register<UIOverlay> type;
static const Register<UIFloatingText> floatingType;

namespace {
void OpenOverlay(const PopupArgs& args) {
  if (auto popups = PopupManager::Instance()) popups->Open(PopupName::UIOverlay, args);
}
}  // namespace

void UIOverlay::ShowSpinWheel() { OpenOverlay({true}); }
void UIOverlay::HideSpinWheel() { OpenOverlay({false}); }
void UIOverlay::ShowFloatingText(const std::string& key, const PopupArgs& args) { OpenOverlay({key, args}); }
void UIOverlay::ShowGenericServerError() { ShowFloatingText("GENERIC_SERVER_ERROR", {Color(1, 0, 0, 1)}); }

void UIOverlay::Bind(Fields& f) {
  UIPopupWindow::Bind(f);
  f("m_spinWheel", m_spinWheel)("m_floatingTextTemplate", m_floatingTextTemplate)("m_fadeDuration", m_fadeDuration);
}

void UIOverlay::Open(float delay, const PopupArgs& args) {
  Owner()->SetLast();
  Owner()->SetActive(true);
  UIPopupWindow::Open(delay, args);
  m_floatingTextTemplate->Owner()->SetActive(false);
  if (!args.empty()) {
    if (auto* spin = std::any_cast<bool>(&args[0])) ShowSpinWheelInternal(*spin);
    if (auto* key = std::any_cast<std::string>(&args[0])) {
      auto* own = args.size() > 1 ? std::any_cast<PopupArgs>(&args[1]) : nullptr;
      ShowFloatingTextInternal(*key, own ? *own : PopupArgs(args.begin() + 1, args.end()));
    }
  }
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

void UIOverlay::ShowFloatingTextInternal(const std::string& key, const PopupArgs& args) {
  std::erase_if(m_pool, [](auto& text) { return !text; });
  Ref<UIFloatingText> text;
  if (m_pool.empty()) {
    text = Instantiate(m_floatingTextTemplate, m_floatingTextTemplate->Owner()->Parent());
  } else {
    text = m_pool.front();
    m_pool.erase(m_pool.begin());
  }
  text->Init(key, args);
}

void UIFloatingText::Bind(Fields& f) {
  f("m_duration", m_duration)("m_distance", m_distance)("m_fadeTime", m_fadeTime);
}

void UIFloatingText::Init(const std::string& key, const PopupArgs& args) {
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

  bool raw = false;
  std::string replacement;
  Ref<SceneObject> anchor;
  Color color = m_default;
  for (auto& arg : args) {
    if (auto* flag = std::any_cast<bool>(&arg)) raw = *flag;
    if (auto* value = std::any_cast<std::string>(&arg)) replacement = *value;
    if (auto* object = std::any_cast<Ref<SceneObject>>(&arg)) anchor = *object;
    if (auto* tint = std::any_cast<Color>(&arg)) color = *tint;
  }
  m_fxLanguage->SetColor(color);
  if (raw) m_fxLanguage->SetText(key);
  else m_fxLanguage->SetTagTextAndValue(key, replacement);
  if (anchor) {
    rect->SetWorldPosition(anchor->WorldPosition());
    rect->size = anchor->ActualSize();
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
