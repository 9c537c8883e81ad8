// How panels and buttons come and go by their animators' clips. A trigger is set, 0.2 s pass, and as soon as
// the clip that plays then has not run out, the next step follows: so clips do their visible motion in 0.2 s
// and last longer.
#pragma once

#include "engine/Animator.h"
#include "engine/Callback.h"
#include "fx/Effect.h"
#include "fx/Entrance.h"

class FxBounce;

enum class MoveState { CLOSED, OPEN, MOVING };

// What every animator-driven step waits for after a trigger.
Routine AnimatorWait(Ref<Animator> animator);

// A tab or panel with the clips "Show" and "Hide".
class FxMoveInOutTab final : public Component, public Entrance {
 public:
  void Open(float delay = 0, bool reset = false, bool instantly = false, float timer = 0);
  void Close(float delay = 0, bool instantly = false, Ref<SceneObject> rtClear = {}, bool destroyMe = false);
  void Relocate() { Close(0, true); }  // not in use
  void Come(float after) override { Open(after); }
  void Go(float after) override { Close(after); }
  bool HasArrived() const override { return moveState == MoveState::OPEN; }

  Event<> OnMoveOutFinish;
  MoveState moveState = MoveState::MOVING;
  bool visibleWhenClosed = false;
  bool playSound = true;
  bool hiddenAtFirst = false;  // inactive until it is opened

  void OnCreate() override;
  void OnStart() override;
  void Bind(Fields& f) override;

 private:
  Routine PlayAnimation(bool show);
  Routine TimedClose();
  void Run(bool show);

  float delay = 0, timer = 0;  // timer: closes by itself after that time; 0: never
  Ref<SceneObject> rtClear;    // its children go when the tab has closed
  Ref<FxBounce> fxBounce;
  bool destroyMe = false, wasOpened = false;
  Ref<Animator> _animator;
  RoutineHandle motion;
};

// A button or small panel with the clips "Show10" and "Hide10", or 4, 5, 6, 7 by its speed.
class FxPopInOut final : public Effect, public Entrance {
 public:
  void Open(float delay = 0, float timer = 0, bool destroyMe = false, bool reset = false);
  void Close(float delay = 0, bool destroyMe = false);
  void OpenFull();   // there at once
  void CloseFull();  // gone at once
  void Reset();
  void CenterOnScreen() { Owner()->position = {}; }  // not in use
  bool isOpen() const { return _isOpen; }
  void Come(float after) override { Open(after); }
  void Go(float after) override { Close(after); }
  bool HasArrived() const override { return _isOpen && !moving; }

  void OnCreate() override;
  void OnStart() override;
  void Bind(Fields& f) override;

 private:
  Routine PlayAnimation();
  Routine TimedClose();
  void Run();
  void Scale(float newMultiplier);
  std::string Trigger() const;

  Ref<Animator> _animator;
  RoutineHandle motion;
  bool _isOpen = false, destroyMe = false, moving = false;
  float delay = 0, timer = 0, scaleI = 1, multiplier = 0, speed = 10;
};

// One "Pump" of a button.
class FxPump final : public Component {
 public:
  void Init(bool removeAtEnd = false);
  void Bind(Fields& f) override;

 private:
  Routine Play();
  Ref<Animator> _animator;
  bool removeAtEnd = false;
};
