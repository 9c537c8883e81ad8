// Swings and slides that are worked out frame by frame: popups and mascot panels that swing in from an offset, store
// rows, and small helpers of templates.
#pragma once

#include "engine/Tween.h"
#include "fx/Effect.h"
#include "fx/WindowFx.h"

class FxFade;

enum class Move { NONE, IN, OUT };

// Swings in for 1 s and out for 0.5 s, with its backdrop and dimmer. Parked away from its place while closed.
class FxMoveInOutTabRadial final : public Effect, public Entrance {
 public:
  void MoveIn(float delay = 0);
  void MoveOut(float delay = 0, bool inverseOut = false);  // nothing when closed
  void Reset();                                            // closed and hidden at once
  void Come(float after) override { MoveIn(after); }
  void Go(float after) override { MoveOut(after); }
  bool HasArrived() const override { return moveState == MoveState::OPEN; }

  Event<> OnMoveOutFinish;
  MoveState moveState = MoveState::CLOSED;
  float radiusX = 0, radiusY = 10;
  Ref<SceneObject> backOb;
  Ref<FxFade> fadeToBlack;

  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  void Park() { rt->position = positionI + Vec2(radiusX, radiusY); }

  bool centerOnStart = false, playSound = false, inverseOut = false;
  Move move = Move::NONE;
  float lerp = 0, delay = 0;
  Vec2 positionI;
};

// The same swing along x for one row of the store; a row that has swung out is destroyed.
class FxMoveInOutStoreItem final : public Effect {
 public:
  void Open(float delay = 0);  // of a fresh row
  void Close(float delay = 0);
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  float radiusX = 10, lerp = 0, delay = 0;
  Vec2 positionI;
  bool moveIn = true, isClosed = false, inverseOut = true;
};

class FadeInOutCanvas final : public Component {
 public:
  void FadeInCanvas();
  void FadeOutCanvas();
  void OnCreate() override;
  void OnEnable() override;
  void Bind(Fields& f) override;

 private:
  void FadeTo(float alpha, Ease ease);
  Ref<CanvasGroup> _canvasGroup;
  float Speed = 0.3f;  // seconds of a fade
};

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
