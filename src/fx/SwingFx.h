// Swings that are worked out frame by frame: popups and mascot panels that swing in from an offset, and the
// rows of the store. Those that move by an animator are in WindowFx.h.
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
