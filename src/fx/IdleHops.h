// The hop with which a waiting chest, or a friend's face on a door of the map, asks to be looked at.
#pragma once

#include "fx/Effect.h"

// Ducks, hops twice and rests up to 5 s, again and again from Init to Reset.
class FxBounceMapMonumentChest : public Effect {
 public:
  void Init();
  void Reset();  // at rest, stopped

  void OnCreate() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 protected:
  float height = 0.5f;
  Vec2 position, scaleV{1, 1};  // at rest
  Vec2 pause{0.1f, 5};          // from … to
  Vec2 squash{0.1f, -0.2f}, stretch{-0.1f, 0.25f};

 private:
  void Rest();
  void Squash();
  void Hop();

  float angle = 0, delay = 0, h = 0, speed = 1000, nextBouncePercent = 10, dir = 0;
  bool bouncingDown = false, bouncingUp = false;
};

// The same, a little lower, for a friend's face. Starts by itself.
class FxBounceMapFacebookFriend final : public FxBounceMapMonumentChest {
 public:
  FxBounceMapFacebookFriend() { height = 0.4f; }

  void OnCreate() override { Effect::OnCreate(); }
  void OnStart() override;
};
