// Fades. FxFade is the full-screen dimmer behind popups and scene changes: hidden until it fades in, unless
// its template starts it IN.
#pragma once

#include "engine/Callback.h"
#include "fx/Effect.h"

enum class Fade { NONE, IN, OUT };

class FxFade final : public Effect {
 public:
  void FadeIn(float pause = 0, float alpha = -1);  // an alpha above 0 holds until the next Clear
  void FadeOut(float pause = 0);
  void Clear();  // hidden at once; raises OnFadeOut
  void SetColor(Color newcolor);

  Event<> OnFadeIn, OnFadeOut;
  Color c{0, 0, 0, 1};  // the dimmer's colour
  float alpha = 0.8f;   // opacity at full fade
  float speed = 4;      // a full fade takes 0.25 s
  Fade fade = Fade::NONE;

  void OnCreate() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  void ShowAlpha();

  float a = 0, pause = 0, alphaI = 0;
  Color color;
};

// Fades an element in and out with all that stands on it. Invisible whenever it is enabled.
class FadeInOutCanvas final : public Component {
 public:
  void FadeInCanvas();
  void FadeOutCanvas();
  void OnCreate() override;
  void OnEnable() override;
  void Bind(Fields& f) override;

 private:
  Ref<CanvasGroup> _canvasGroup;
  float Speed = 0.3f;  // seconds of a fade
};
