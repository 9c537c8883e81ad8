// Small motions that go on for as long as their element is there: a glow, a turn, a swing, a jelly wobble, a
// pulse, a beat. Most are started by a content file: <FxRotate speed="30"/>
#pragma once

#include "fx/Effect.h"

// What points something out moves for a second, then rests a little longer.
class Beat {
 public:
  bool Rests();  // asked once a frame

 private:
  float time = 0;
};

// An endless pulse of an image's alpha.
class FxAlphaGlow final : public Effect {
 public:
  void Init(float aI, float aF, float speed, Color color, float delay);
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  float aI = 0.2f, aD = 0.4f, speed = 250, angle = 0, delay = 0;
  Color color;
  Beat beat;
};

// Turns clockwise, smoothly or in steps of `interval` degrees.
class FxRotate final : public Effect {
 public:
  void OnCreate() override;
  void Init(float newSpeed, float newInterval) { speed = newSpeed, interval = newInterval; }
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  float angle = 0, speed = 50, interval = 1;
  Beat beat;
};

// Swings up and down, sideways or in a circle; with neither direction it rocks by radius × 45 degrees.
class FxSwing final : public Effect {
 public:
  void Init(bool vertical, bool horizontal, float radius = 0.2f, float speed = 100);
  void Reset() { rt->angle = angleI; }

  void OnCreate() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  bool vertical = false, horizontal = false;
  float radius = 0.2f, speed = 100, angle = 0, angleI = 0;
  Vec2 position;
};

// An endless jelly wobble.
class FxBlob final : public Effect {
 public:
  void OnCreate() override;
  void Init(float scale, float speed);
  void Set(float newScale, float newSpeed) { scale = newScale, speed = newSpeed; }
  void Reset() { rt->scale = scaleCurrent; }
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  void TakeRest();
  float angle = 0, scale = 0.05f, speed = 100;
  Vec2 scaleCurrent{1, 1};
};

// An endless small pulse.
class FxBump final : public Effect {
 public:
  void Init(float newSpeed, float newRadius, float newScale, bool newWithin) {
    speed = newSpeed, radius = newRadius, initialscale = newScale, within = newWithin;
  }
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  float angle = 0, radius = 0.05f, speed = 1000, initialscale = 1;
  bool within = false;
};

// A broken heart's uneven beat.
class FxHeartBrokenBeat final : public Effect {
 public:
  void OnCreate() override;
  void OnStart() override { Init(); }
  void Init();
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  float height = 0.5f, h = 0, angle = 0, delay = 1, speed = 1500, nextBouncePercent = 20, scaleI = 1;
  int minibounces = 2;
  bool bouncing = false;
};
