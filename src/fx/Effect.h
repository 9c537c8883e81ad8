// Base of the small effects that decorate what happens. One sits on one interface element; its `Init` takes
// the start and end values, then a progress runs from 0 to 1 in the frames that follow. Times are seconds,
// angles degrees. At its end an effect destroys its element, or removes only itself: each one says which.
#pragma once

#include <optional>

#include "engine/Graphic.h"
#include "engine/Random.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "fx/Breeze.h"

// Towards the target by at most `step`, never past it.
inline float MoveTowards(float value, float target, float step) {
  return std::abs(target - value) <= step ? target : value + Sign(target - value) * step;
}
inline Vec2 MoveTowards(Vec2 from, Vec2 to, float step) {
  const float way = (to - from).Length();
  return way <= step ? to : from + (to - from) * (step / way);
}
inline Vec2 Direction(float degrees) { return {Cos(degrees), Sin(degrees)}; }
// The smooth step between two values.
inline float SmoothStep(float a, float b, float t) { return Lerp(a, b, Smooth(t)); }

// An effect's own element (T is SceneObject) or a component of it, used like a Ref. It reads before OnCreate
// too, which an object out of sight has not had: an effect that is set up there takes its values, and waits
// until it is shown.
template <class T>
class EffectPart {
 public:
  explicit EffectPart(const Component& effect) : effect(effect) {}
  EffectPart(const EffectPart&) = delete;

  void operator=(Ref<T> part) { known = part; }
  operator Ref<T>() const {
    if (known) return *known;
    if constexpr (std::is_same_v<T, SceneObject>)
      return effect.Owner();
    else
      return effect.Get<T>();
  }
  T* operator->() const { return &**this; }
  T& operator*() const { return *operator Ref<T>(); }
  explicit operator bool() const { return bool(operator Ref<T>()); }

 private:
  const Component& effect;
  std::optional<Ref<T>> known;
};

class Effect : public Component {
 public:
  void OnCreate() override {
    rt = Owner();
    im = Get<Image>();
  }

  // For an endless one: on a screen that is left alone, each round waits for the next gust (fx/Breeze.h).
  bool waitsForBreeze = false;

 protected:
  bool Becalmed() const { return waitsForBreeze && !(Breeze::Watched() && Breeze::Blows(Owner())); }
  // True in each frame that a wait takes, the one in which it runs out included.
  static bool Waits(float& delay) {
    if (delay <= 0) return false;
    delay -= Time::Delta();
    return true;
  }
  void SetAlpha(float alpha) const {
    if (im) im->color.a = alpha;
  }
  void Show(bool visible) const {
    if (im) im->SetEnabled(visible);
  }
  void SetScale(float scale) const { rt->scale = {scale, scale}; }
  void DestroyElement() const { Destroy(Owner()); }
  void RemoveSelf() { Destroy(Ref<Component>(*this)); }

  EffectPart<SceneObject> rt{*this};  // the element
  EffectPart<Image> im{*this};        // its image, where it has one
};

// An effect that takes its start values as late as possible: `setup` runs before the first use, and again
// until the effect says that it is ready.
class SafeFx : public Effect {
 public:
  Ref<SceneObject> Transform() {
    SanityCheck();
    return rt;
  }
  void SanityCheck() {
    if (!_valid && rt) setup();
  }

 protected:
  virtual void setup() = 0;
  bool _valid = false;
};
