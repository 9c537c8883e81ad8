#include "fx/spare/TemplateHelpers.h"

#include "fx/AtlasGUI2.h"

static const Register<CustomTweener> tweenerType;
static const Register<UISpriteAnim> spriteAnimType;
static const Register<FxShareIconPlatform> shareType;

// ---- CustomTweener

void CustomTweener::Bind(Fields& f) {
  f("ChosenValue", ChosenValue)("Speed", Speed)("TweenCurve", TweenCurve);
  f("ExecuteAnimation", &CustomTweener::ExecuteAnimation);
}

void CustomTweener::ExecuteAnimation(bool shouldShow) {
  if (!objectPos) objectPos = Owner()->LocalPosition();
  StartRoutine(Slide(shouldShow ? -ChosenValue : ChosenValue));
}

Routine CustomTweener::Slide(float distance) {
  co_await EndOfFrame();
  float t = 0;
  for (float v = TweenCurve.Evaluate(0); v < 1;) {
    t += Time::Delta() * Speed;
    v = TweenCurve.Evaluate(t);
    Owner()->SetLocalPosition(*objectPos + Vec2(distance * v, 0));
    co_await NextFrame();
  }
}

// ---- UISpriteAnim

void UISpriteAnim::Bind(Fields& f) {
  f("m_duration", m_duration)("m_waitingTime", m_waitingTime)("m_sprites", m_sprites);
}

void UISpriteAnim::OnUpdate() {
  double t = Time::Real();
  if (!im || t <= m_nextAnim) return;
  int n = int(m_sprites.size());
  double i = std::nearbyint((t - m_nextAnim) * (n - 1) / m_duration);
  if (i >= 0 && i < n) {
    im->overrideSprite = m_sprites[std::size_t(i)];
  } else {
    m_nextAnim = t + m_waitingTime;
    im->overrideSprite = nullptr;
  }
}

// ---- FxShareIconPlatform

void FxShareIconPlatform::OnCreate() {
  Effect::OnCreate();
  im->sprite = AtlasGUI2::state.sprShareAndroid;
}
