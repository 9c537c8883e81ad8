#include "fx/FxFade.h"

#include "engine/Tween.h"

static const Register<FxFade> type;
static const Register<FadeInOutCanvas> canvasType;

void FxFade::Bind(Fields& f) { f("c", c)("alpha", alpha)("speed", speed)("fade", fade); }

void FxFade::OnCreate() {
  Effect::OnCreate();
  SetColor(c);
  c.a = 0;
  alphaI = alpha;
  if (fade != Fade::IN)
    Owner()->SetActive(false);
  else
    a = 1;  // covers from the first frame
}

void FxFade::SetColor(Color newcolor) {
  color = newcolor;
  if (im) im->color = newcolor;
}

void FxFade::ShowAlpha() {
  if (im) im->color = color.WithAlpha(a * alpha);
}

void FxFade::FadeIn(float newPause, float newAlpha) {
  // The first activation runs OnCreate, which would hide it again: wake it before anything is set.
  Owner()->SetActive(true);
  pause = newPause;
  fade = Fade::IN;
  if (newAlpha > 0) alpha = newAlpha;
  ShowAlpha();
  Owner()->SetActive(true);
}

void FxFade::FadeOut(float newPause) {
  Owner()->SetActive(true);
  pause = newPause;
  fade = Fade::OUT;
  ShowAlpha();  // one that was never in must not show up now
  Owner()->SetActive(true);
}

void FxFade::Clear() {
  pause = a = 0;
  fade = Fade::NONE;
  if (im) im->color = c;
  alpha = alphaI;
  Owner()->SetActive(false);
  OnFadeOut();
}

void FxFade::OnUpdate() {
  if (Waits(pause) || fade == Fade::NONE) return;
  a = MoveTowards(a, fade == Fade::IN ? 1 : 0, speed * Time::Delta());
  ShowAlpha();
  if (fade == Fade::IN && a == 1) {
    fade = Fade::NONE;
    OnFadeIn();
  } else if (fade == Fade::OUT && a == 0) {
    Clear();
  }
}

// ---- FadeInOutCanvas

static void FadeTo(Ref<SceneObject> object, float alpha, float seconds, Ease ease) {
  Tween::Stop(object);
  Tween(object).Fade(alpha, seconds, ease);
}

void FadeInOutCanvas::Bind(Fields& f) { f("_canvasGroup", _canvasGroup)("Speed", Speed); }

void FadeInOutCanvas::OnCreate() {
  if (!_canvasGroup) _canvasGroup = Owner()->GetOrAdd<CanvasGroup>();
}

void FadeInOutCanvas::OnEnable() { _canvasGroup->alpha = 0; }
void FadeInOutCanvas::FadeInCanvas() { FadeTo(_canvasGroup->Owner(), 1, Speed, Ease::OUT_CUBIC); }
void FadeInOutCanvas::FadeOutCanvas() { FadeTo(_canvasGroup->Owner(), 0, Speed, Ease::IN_QUINT); }
