#include "engine/Tween.h"

#include "engine/Engine.h"
#include "engine/Fields.h"
#include "engine/Graphic.h"
#include "engine/Log.h"

// ---- Easing

namespace {
float Out(Ease in, float t) { return 1 - Eased(in, 1 - t); }
float InOut(Ease in, float t) { return t < 0.5f ? Eased(in, 2 * t) / 2 : 1 - Eased(in, 2 - 2 * t) / 2; }

float Bounced(float t) {  // falls on the end and jumps lower each time
  constexpr float k = 7.5625f, w = 2.75f;
  for (auto [until, middle, height] : {std::array{1 / w, 0.0f, 0.0f}, std::array{2 / w, 1.5f / w, 0.75f},
                                       std::array{2.5f / w, 2.25f / w, 0.9375f}})
    if (t < until) return k * (t - middle) * (t - middle) + height;
  return k * (t - 2.625f / w) * (t - 2.625f / w) + 0.984375f;
}
}  // namespace

float Eased(Ease ease, float t) {
  t = Clamp01(t);
  if (t == 0 || t == 1) return t;
  switch (ease) {
    case Ease::LINEAR: return t;
    case Ease::IN_SINE: return 1 - Cos(t * 90);
    case Ease::OUT_SINE: return Sin(t * 90);
    case Ease::IN_OUT_SINE: return (1 - Cos(t * 180)) / 2;
    case Ease::IN_QUAD: return t * t;
    case Ease::OUT_QUAD: return Out(Ease::IN_QUAD, t);
    case Ease::IN_OUT_QUAD: return InOut(Ease::IN_QUAD, t);
    case Ease::IN_CUBIC: return t * t * t;
    case Ease::OUT_CUBIC: return Out(Ease::IN_CUBIC, t);
    case Ease::IN_OUT_CUBIC: return InOut(Ease::IN_CUBIC, t);
    case Ease::IN_QUINT: return t * t * t * t * t;
    case Ease::OUT_QUINT: return Out(Ease::IN_QUINT, t);
    case Ease::IN_OUT_QUINT: return InOut(Ease::IN_QUINT, t);
    case Ease::IN_BACK: return t * t * (2.70158f * t - 1.70158f);
    case Ease::OUT_BACK: return Out(Ease::IN_BACK, t);
    case Ease::OUT_BOUNCE: return Bounced(t);
    case Ease::OUT_ELASTIC: return 1 + std::exp2(-10 * t) * Sin((t * 10 - 0.75f) * 120);
  }
  return t;
}

// ---- Curve

void Curve::Key::Bind(Fields& f) { f("time", time)("value", value)("in", in)("out", out); }
void Curve::Bind(Fields& f) { f("key", key); }

float Curve::Evaluate(float time) const {
  if (key.empty()) return 0;
  auto next =
      std::upper_bound(key.begin(), key.end(), time, [](float t, const Key& k) { return t < k.time; });
  if (next == key.begin()) return key.front().value;
  if (next == key.end()) return key.back().value;
  const Key &a = next[-1], &b = *next;
  float span = b.time - a.time, t = (time - a.time) / span, t2 = t * t, t3 = t2 * t;
  return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * span * a.out + (3 * t2 - 2 * t3) * b.value +
         (t3 - t2) * span * b.in;
}

// ---- Tweens

struct TweenStep {
  // Called when the step begins: reads where the object is and gives what moves it.
  std::function<std::function<void(SceneObject&, float)>(SceneObject&)> begin;
  float time = 0;
  Ease ease = Ease::LINEAR;
  bool beside = false;  // begins together with the step before it
  std::function<void(SceneObject&, float)> move;
};

struct TweenSequence {
  Ref<SceneObject> object;
  std::vector<TweenStep> steps;
  std::size_t first = 0;  // of those that run now
  float at = 0;           // since they began
  std::int64_t born = 0;
  bool begun = false, besideNext = false, stopped = false;

  void Advance(float seconds);
};

void TweenSequence::Advance(float seconds) {
  at += seconds;
  while (first < steps.size()) {
    std::size_t end = first + 1;
    while (end < steps.size() && steps[end].beside) end++;
    float longest = 0;
    for (std::size_t i = first; i < end; i++) longest = std::max(longest, steps[i].time);
    for (std::size_t i = first; i < end; i++) {
      // What it calls may remove the object or stop the tween, or throw; the rest goes on.
      if (!object || stopped) return;
      TweenStep& s = steps[i];
      Guard("a tween", [&] {
        if (!begun) s.move = s.begin(*object);
        if (s.move) s.move(*object, Eased(s.ease, s.time > 0 ? at / s.time : 1));
      });
    }
    begun = at < longest;
    if (begun) return;
    at -= longest;
    first = end;
  }
}

namespace {
struct Tweens {
  std::vector<std::shared_ptr<TweenSequence>> running;

  void Run() {
    auto& clock = Engine::Get().clock;
    for (std::size_t i = 0; i < running.size(); i++) {
      auto tween = running[i];  // a callback may start others
      // One made in this frame starts to count in the next.
      tween->Advance(tween->born == clock.frame ? 0 : clock.delta);
    }
    std::erase_if(running, [](auto& t) { return !t->object || t->stopped || t->first >= t->steps.size(); });
  }
};
Tweens& TheTweens() { return Engine::Get().Part<Tweens>(); }

const EnginePart part([](Engine& engine) {
  engine.On(Engine::Phase::TWEENS, "tweens", [] { TheTweens().Run(); });
});

// Adds a step that moves a value from what `get` reads at its start to `to`.
template <class T, class Get, class Set>
void AddStep(TweenSequence& s, T to, float time, Ease ease, Get get, Set set) {
  auto begin = [to, get, set](SceneObject& o) {
    return [from = get(o), to, set](SceneObject& moved, float t) {
      set(moved, t == 1 ? to : Lerp(from, to, t));
    };
  };
  s.steps.push_back({begin, std::max(time, 0.0f), ease, std::exchange(s.besideNext, false), {}});
}
}  // namespace

Tween::Tween(Ref<SceneObject> object) : sequence(std::make_shared<TweenSequence>()) {
  sequence->object = object;
  sequence->born = Engine::Get().clock.frame;
  if (object) TheTweens().running.push_back(sequence);
}

Tween& Tween::Move(Vec2 to, float time, Ease ease) {
  AddStep(
      *sequence, to, time, ease, [](SceneObject& o) { return o.position; },
      [](SceneObject& o, Vec2 v) { o.position = v; });
  return *this;
}

Tween& Tween::MoveWorld(Vec2 to, float time, Ease ease) {
  AddStep(
      *sequence, to, time, ease, [](SceneObject& o) { return o.WorldPosition(); },
      [](SceneObject& o, Vec2 v) { o.SetWorldPosition(v); });
  return *this;
}

Tween& Tween::Scale(Vec2 to, float time, Ease ease) {
  AddStep(
      *sequence, to, time, ease, [](SceneObject& o) { return o.scale; },
      [](SceneObject& o, Vec2 v) { o.scale = v; });
  return *this;
}

Tween& Tween::Fade(float to, float time, Ease ease) {
  AddStep(*sequence, to, time, ease, OpacityOf, SetOpacity);
  return *this;
}

Tween& Tween::Wait(float time) {
  sequence->steps.push_back({[](SceneObject&) { return nullptr; },
                             std::max(time, 0.0f),
                             Ease::LINEAR,
                             std::exchange(sequence->besideNext, false),
                             {}});
  return *this;
}

Tween& Tween::With() {
  sequence->besideNext = !sequence->steps.empty();
  return *this;
}

Tween& Tween::Call(Callback<> callback) {
  auto begin = [callback](SceneObject&) {
    callback();
    return nullptr;
  };
  sequence->steps.push_back({begin, 0, Ease::LINEAR, std::exchange(sequence->besideNext, false), {}});
  return *this;
}

void Tween::Stop(Ref<SceneObject> object) {
  for (auto& t : TheTweens().running)
    if (t->object == object) t->stopped = true;
}

bool Tween::Running(Ref<SceneObject> object) {
  auto& all = TheTweens().running;
  return object && std::any_of(all.begin(), all.end(), [&](auto& t) {
           return t->object == object && !t->stopped && t->first < t->steps.size();
         });
}
