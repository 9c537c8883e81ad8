// Curves over time: easing by name, hand-drawn curves, and short moves that end by themselves.
#pragma once

#include <vector>

#include "engine/Callback.h"
#include "engine/Math.h"

class Fields;
class SceneObject;

enum class Ease {
  LINEAR,
  IN_SINE,
  OUT_SINE,
  IN_OUT_SINE,
  IN_QUAD,
  OUT_QUAD,
  IN_OUT_QUAD,
  IN_CUBIC,
  OUT_CUBIC,
  IN_OUT_CUBIC,
  IN_QUINT,
  OUT_QUINT,
  IN_OUT_QUINT,
  IN_BACK,
  OUT_BACK,
  OUT_BOUNCE,
  OUT_ELASTIC
};
float Eased(Ease ease, float t);  // 0 → 0, 1 → 1

// Keys joined by smooth pieces; constant before the first and after the last.
struct Curve {
  struct Key {
    float time = 0, value = 0, in = 0, out = 0;  // slopes before and after
    void Bind(Fields& f);
  };
  std::vector<Key> key;
  float Evaluate(float time) const;
  float Length() const { return key.empty() ? 0 : key.back().time; }
  void Bind(Fields& f);
};

// A sequence of short moves, owned by the object it moves: it ends with it.
//   Tween(object).Move({0, 2}, 0.3f, Ease::OUT_BACK).Wait(0.5f).Fade(0, 0.2f).Then({*this, &Flight::Landed});
// Steps run one after another; `With` puts the next step beside the last one.
class Tween {
 public:
  explicit Tween(Ref<SceneObject> object);
  Tween& Move(Vec2 anchoredPosition, float time, Ease ease = Ease::OUT_QUAD);
  Tween& MoveWorld(Vec2 to, float time, Ease ease = Ease::OUT_QUAD);
  Tween& Scale(Vec2 to, float time, Ease ease = Ease::OUT_QUAD);
  Tween& Fade(float alpha, float time, Ease ease = Ease::LINEAR);  // the canvas group's, else the graphic's
  Tween& Wait(float time);
  Tween& With();
  Tween& Call(Callback<> callback);
  Tween& Then(Callback<> callback) { return Call(std::move(callback)); }

  static void Stop(Ref<SceneObject> object);
  static bool Running(Ref<SceneObject> object);

 private:
  std::shared_ptr<struct TweenSequence> sequence;
};
