// Movement for bricks, the mascot, markers and banners. None of these changes the game; where one ends, it destroys its
// element, removes itself or switches itself off, as its line says.
#pragma once

#include "fx/Effect.h"

class ParticleSystem;

// A removed brick hops up a little and falls off the board. Destroys its element.
class FxFallBrick final : public Effect {
 public:
  void OnCreate() override;
  void Init(bool isMatched, bool isFloor);
  void OnUpdate() override;

 private:
  float radioX = 0, radioY = 0, lerp = 0, angleBounce = 90, inc = 0.1f, DistanceY = 0, scale = 1, scaleF = 1, rotate = 0;
  bool reduce = true;
  Vec2 pI, pF;
};

// The mascot jumps from side to side while the win is celebrated. Once `stop` is set, a jump under way is its last;
// then its element goes.
class FxPlokieJump final : public Effect {
 public:
  void OnCreate() override;
  void Init();
  void OnUpdate() override;
  void Bind(Fields& f) override;

  bool jump = false, stop = false;
  float hMin = 5, speed = 250;

 private:
  void NextJump(float spread, Vec2 radii);
  Vec2 pos;
  float angle = 0, radius = 0, h = 0, height = 0, posx = 0, dir = 1, speedA = 0, delay = 0;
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

// Zooms to a size, then wobbles until it rests. Removes itself, or switches itself off.
class FxBoing final : public Effect {
 public:
  void Init(float sizeF, float radius, bool within, float speed, bool destroyMe);
  void End() { radius = 0, zooming = false; }
  bool hasFinishedZooming() const { return !zooming; }
  void OnUpdate() override;

 private:
  float angle = 0, radius = 0, sizeI = 1, sizeF = 1, speed = 3000;
  bool within = false, zooming = false, destroyMe = false;
};

// The banner that celebrates a long cascade. Starts by itself; destroys its element.
class FxZorbex final : public Effect {
 public:
  void OnStart() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  void Open();
  void Fade(float alpha);

  float scaleI = 6, scaleF = 1.2f, delay = 0, lerp = 0;
  Color color;
  bool close = false;
  Ref<Image> banner;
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

// One pump of a balloon. Removes itself, or switches itself off.
class FxBalloonPump final : public Effect {
 public:
  void OnCreate() override;
  void Init(bool removeAtEnd);
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  float angle = 360, pump = 0.25f, speed = 500;
  Vec2 scale{1, 1};
  bool removeAtEnd = false, startPumped = true;
};

// A next brick that falls off the line. Starts by itself; destroys its element.
class FxFallNextBrick final : public Effect {
 public:
  void OnStart() override;
  void OnUpdate() override;

 private:
  Vec2 v;
  float rotation = 0;
};

// The sparkle of the colour-changer brick, in the colour it changes to.
class ColourChangingParticle final : public Component {
 public:
  void OnCreate() override;
  void PlayParticle();
  void ChangeColour(int colourIndex) { SetParticlesColour(GetColour(colourIndex)); }
  static Color GetColour(int colourIndex);
  void SetParticlesColour(Color colour);
  void Bind(Fields& f) override;

 private:
  Ref<ParticleSystem> _mainParticleSystem;
  std::vector<Ref<ParticleSystem>> _allParticleSystems;
};
