// Small components for content files that no screen has on it at present.
#pragma once

#include "engine/Tween.h"
#include "fx/Effect.h"

// Slides an element sideways by a curve: to the left when it shows, to the right when it hides.
class CustomTweener final : public Component {
 public:
  void ExecuteAnimation(bool shouldShow);
  void Bind(Fields& f) override;

 private:
  Routine Slide(float distance);
  float ChosenValue = 0, Speed = 1;
  Curve TweenCurve;
  std::optional<Vec2> objectPos;  // at rest; taken at the first use
};

// Plays a row of sprites on an image at regular pauses, in real time.
class UISpriteAnim final : public Effect {
 public:
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  float m_duration = 0.5f, m_waitingTime = 3;
  std::vector<SpriteRef> m_sprites;
  double m_nextAnim = 0;
};

// Gives its image the platform's sign for sharing.
class FxShareIconPlatform final : public Effect {
 public:
  void OnCreate() override;
};
