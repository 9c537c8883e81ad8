// A burst or stream of small pictures. Its settings are data; templates of effects are made of these.
#pragma once

#include "engine/Callback.h"
#include "engine/Graphic.h"

enum class Emission { CIRCLE, CONE, BOX };

class ParticleSystem final : public Graphic {
 public:
  ParticleSystem() { catchesTaps = false; }

  SpriteRef sprite;
  std::vector<SpriteRef> sprites;  // one drawn for each particle; empty: `sprite`
  bool playOnEnable = true;
  bool loop = false;
  float duration = 1;     // of emitting
  int burst = 12;         // at once at the start
  float rate = 0;         // a second
  Vec2 life{0.4f, 0.8f};  // from … to, drawn for each
  Vec2 speed{1, 3};
  Vec2 startSize{0.2f, 0.4f};
  Vec2 startAngle{0, 360};
  bool aimed = false;  // the angle counts from the way it flies
  Vec2 spin{0, 0};     // degrees a second
  Emission shape = Emission::CIRCLE;
  float radius = 0.1f;         // of the place where they start
  Vec2 direction{0, 1};        // CONE
  float spread = 30;           // CONE: half the opening
  float gravity = 0;           // units/s²
  float drag = 0;              // share of the speed lost a second
  float endSize = 0;           // share of the start size
  Color endColor{1, 1, 1, 0};  // multiplied in towards the end
  bool follow = false;         // particles move with the object
  bool idle = false;           // in the common steps of Time::IdleDelta
  Color startColor;            // multiplied with `color`; set on all children by SetStartColor
  std::vector<Color> colors;   // one drawn for each particle, multiplied too

  // These act on every system below it too.
  void Play();           // from the start
  void Stop();           // no new ones; the living end by themselves
  bool Playing() const;  // emitting, or some still live
  void SetStartColor(Color color);
  Event<> onStopped;  // this and every system below it have ended

  void OnEnable() override;
  void OnDisable() override;
  void Draw(Painter& painter) override;
  void Bind(Fields& f) override;

 private:
  friend class ParticleEngine;
  struct Particle {
    Vec2 position, velocity;  // in the world, or in the object's plane when they follow it
    float age, life, size, angle, spin;
    std::uint16_t sprite, color;
  };
  void PlayAlone();
  void Emit(int count);
  void Step(float seconds);
  bool Busy() const { return emitting || !particles.empty(); }

  std::vector<Particle> particles;
  float age = 0, owed = 0;
  bool emitting = false, told = true;
  bool fresh = false;  // the first burst waits until whoever made it has put it in its place
};
