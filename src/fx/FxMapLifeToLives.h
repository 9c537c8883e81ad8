// A heart that flies to the lives button of the map. Unlike a coin it brings what it shows: the life is added
// when it lands. Hearts live under the main manager's object, so that a change of scene loses none.
#pragma once

#include "fx/Effect.h"

// The lives on the screen.
class ILivesCounter {
 public:
  virtual ~ILivesCounter() = default;
  virtual Vec2 HeartPlace() const = 0;  // hearts aim here
  virtual void HeartLanded() = 0;       // the life is added already
};

class FxMapLifeToLives final : public Effect {
 public:
  // One heart a life, from a place of the world, 0.2 s apart.
  static void Send(int lives, Vec2 from, float delay);

  void Init(float newDelay) { delay = newDelay; }
  void OnStart() override;
  void OnUpdate() override;

 private:
  void TakeOff();
  void Land();

  float delay = 0.25f, lerp = 0;
  float radioY = 0;  // how far the flight hangs below the straight line
  Vec2 pI, pF;
};
