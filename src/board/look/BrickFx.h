// Motions of single bricks and their pieces. None of these changes the game; where one ends, it destroys its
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
  float radioX = 0, radioY = 0, lerp = 0, angleBounce = 90, inc = 0.1f, DistanceY = 0, scale = 1, scaleF = 1,
        rotate = 0;
  bool reduce = true;
  Vec2 pI, pF;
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
