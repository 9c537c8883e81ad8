#include "engine/Animator.h"

#include <set>

#include "engine/Calls.h"
#include "engine/Engine.h"
#include "engine/Graphic.h"
#include "engine/Log.h"

static const Register<Animator> type;

void ClipMotion::BindMotion(Fields& f) { f("of", of)("at", at)("time", time)("ease", ease); }
void ClipMove::Bind(Fields& f) { BindMotion(f), f("from", from)("to", to); }
void ClipScale::Bind(Fields& f) { BindMotion(f), f("from", from)("to", to); }
void ClipTurn::Bind(Fields& f) { BindMotion(f), f("from", from)("to", to); }
void ClipFade::Bind(Fields& f) { BindMotion(f), f("from", from)("to", to); }
void ClipFrames::Bind(Fields& f) { BindMotion(f), f("sprites", sprites); }
void ClipCue::Bind(Fields& f) { f("at", at)("call", call); }
void ClipSwitch::Bind(Fields& f) { f("of", of)("at", at)("active", active); }
void AnimatorClip::Bind(Fields& f) {
  f("name", name)("time", time)("loop", loop)("then", then);
  f("move", move)("scale", scale)("turn", turn)("fade", fade)("frames", frames)("cue", cue)("set", set);
}
void Animator::Bind(Fields& f) {
  f("clip", clip)("speed", speed)("realTime", realTime)("idle", idle);
  f("SetTrigger", &Animator::SetTrigger);
}

// Steps every awake animator, in the order in which they woke.
class AnimatorPlayer {
 public:
  static AnimatorPlayer& Get() { return Engine::Get().Part<AnimatorPlayer>(); }

  void Add(Animator& a) { awake.emplace_back(a); }
  void Remove(Animator& a) {
    for (auto& other : awake)
      if (other.Get() == &a) other = nullptr;
  }
  void Run() {
    auto& clock = Engine::Get().clock;
    for (std::size_t i = 0; i < awake.size(); i++) {
      Animator* a = awake[i].Get();
      if (!a || (a->idle && clock.idleDelta == 0)) continue;
      const float passed = a->idle ? clock.idleDelta : a->realTime ? clock.realDelta : clock.delta;
      Guard("an animator", [&] { a->Advance(passed * a->speed); });
    }
    std::erase_if(awake, [](auto& a) { return !a; });
  }

 private:
  std::vector<Ref<Animator>> awake;
};

static const EnginePart part([](Engine& engine) {
  engine.On(Engine::Phase::ANIMATORS, "animators", [] { AnimatorPlayer::Get().Run(); });
});

namespace {
constexpr int MostClipsAFrame = 8;  // clips without length that follow one another

float LengthOf(const AnimatorClip& c) {
  if (c.time > 0) return c.time;
  float end = 0;
  auto last = [&](auto& motions) {
    for (auto& m : motions) end = std::max(end, m.at + m.time);
  };
  last(c.move), last(c.scale), last(c.turn), last(c.fade), last(c.frames);
  for (auto& cue : c.cue) end = std::max(end, cue.at);
  for (auto& set : c.set) end = std::max(end, set.at);
  return end;
}

int Find(const std::vector<AnimatorClip>& clips, std::string_view name) {
  for (std::size_t i = 0; i < clips.size(); i++)
    if (clips[i].name == name) return int(i);
  return -1;
}
}  // namespace

void Animator::OnEnable() {
  triggered = -1;
  entered = false;
  AnimatorPlayer::Get().Add(*this);
  if (!clip.empty()) Go(0);
}

void Animator::OnDisable() {
  playing = triggered = -1;
  parts.clear();
  AnimatorPlayer::Get().Remove(*this);
}

void Animator::SetTrigger(std::string_view name) {
  if (playing < 0) return;
  int wanted = Find(clip, name);
  if (wanted < 0) {
    static std::set<std::string> told;
    std::string text = fmt::format("the animator of {} has no clip {}", Owner()->name, name);
    if (told.insert(text).second) LogWarning("{}", text);
    return;
  }
  triggered = wanted;
}

void Animator::ResetTrigger(std::string_view name) {
  if (triggered >= 0 && clip[std::size_t(triggered)].name == name) triggered = -1;
}

std::string_view Animator::State() const {
  return playing < 0 ? std::string_view() : clip[std::size_t(playing)].name;
}

float Animator::NormalizedTime() const {
  if (playing < 0) return 0;
  const AnimatorClip& c = clip[std::size_t(playing)];
  if (length <= 0) return c.loop ? 0.0f : 1.0f;
  return c.loop ? std::min(at / length, 0.9999f) : std::min(at / length, 1.0f);
}

float Animator::Length(std::string_view name) const {
  int found = Find(clip, name);
  return found < 0 ? 0 : LengthOf(clip[std::size_t(found)]);
}

void Animator::Go(int number) {
  playing = number;
  at = 0;
  const AnimatorClip& c = clip[std::size_t(number)];
  length = LengthOf(c);
  parts.clear();
  auto add = [&](Part::Kind kind, auto& motions) {
    for (auto& m : motions) {
      bool instant = false;
      if constexpr (requires { m.time; }) instant = m.time <= 0;
      auto object = m.of.empty() ? Owner() : Owner()->Find(m.of);
      if (object)
        parts.push_back({kind, instant, false, false, &m, object, {}});
      else
        LogWarning("the clip {} of {} moves {}, which is not there", c.name, Owner()->name, m.of);
    }
  };
  add(Part::MOVE, c.move), add(Part::SCALE, c.scale), add(Part::TURN, c.turn), add(Part::FADE, c.fade);
  add(Part::FRAMES, c.frames), add(Part::SET, c.set);
  Apply();
}

void Animator::Apply() {
  // How far a motion has come, or nothing before its time.
  auto progress = [&](const ClipMotion& m) -> std::optional<float> {
    if (at < m.at) return {};
    return Eased(m.ease, m.time > 0 ? (at - m.at) / m.time : 1);
  };
  auto move = [&](Part& p, const auto& motion, auto now, auto&& set) {
    auto t = progress(motion);
    if (!t) return;
    using Value = decltype(now);
    if constexpr (std::is_same_v<Value, Vec2>) {
      if (!p.begun) p.from = motion.from.value_or(now);
      set(*t == 1 ? motion.to : Lerp(p.from, motion.to, *t));
    } else {
      if (!p.begun) p.from.x = motion.from.value_or(now);
      set(*t == 1 ? motion.to : Lerp(p.from.x, motion.to, *t));
    }
    p.begun = true;
    p.done = *t == 1;
  };
  Ref<Animator> self(*this);
  for (std::size_t i = 0; i < parts.size(); i++) {
    Part& p = parts[i];
    SceneObject* o = p.object.Get();
    if (!o || p.done) continue;
    switch (p.kind) {
      case Part::MOVE:
        move(p, *static_cast<const ClipMove*>(p.motion), o->position, [&](Vec2 v) { o->position = v; });
        break;
      case Part::SCALE:
        move(p, *static_cast<const ClipScale*>(p.motion), o->scale, [&](Vec2 v) { o->scale = v; });
        break;
      case Part::TURN:
        move(p, *static_cast<const ClipTurn*>(p.motion), o->angle, [&](float v) { o->angle = v; });
        break;
      case Part::FADE:
        move(p, *static_cast<const ClipFade*>(p.motion), OpacityOf(*o), [&](float v) { SetOpacity(*o, v); });
        break;
      case Part::FRAMES: {
        auto& m = *static_cast<const ClipFrames*>(p.motion);
        auto image = o->Get<Image>();
        if (!image || m.sprites.empty() || at < m.at) break;
        float t = m.time > 0 ? std::min((at - m.at) / m.time, 1.0f) : 1;
        p.done = t == 1;
        image->sprite = m.sprites[std::min(std::size_t(t * float(m.sprites.size())), m.sprites.size() - 1)];
        break;
      }
      case Part::SET: {
        auto& m = *static_cast<const ClipSwitch*>(p.motion);
        if (at < m.at) break;
        p.done = true;
        o->SetActive(m.active);
        if (!self || playing < 0) return;  // it switched itself off
        break;
      }
    }
  }
}

// Calls the cues whose moment lies after `after`, up to and including `until`.
void Animator::RunCues(float after, float until) {
  Ref<Animator> self(*this);
  int number = playing;
  for (std::size_t i = 0; self && playing == number && i < clip[std::size_t(number)].cue.size(); i++) {
    const ClipCue& cue = clip[std::size_t(number)].cue[i];
    if (cue.at > after && cue.at <= until) Calls::Run(Owner(), cue.call);
  }
}

void Animator::Advance(float seconds) {
  Ref<Animator> self(*this);
  constexpr float before = -1;
  float from = at;
  if (triggered >= 0) Go(std::exchange(triggered, -1)), entered = false;
  if (!std::exchange(entered, true)) from = before, seconds = 0;
  for (int i = 0; self && playing >= 0 && i < MostClipsAFrame; i++) {
    const AnimatorClip& c = clip[std::size_t(playing)];
    float reached = at + seconds;
    if (reached < length || (length <= 0 && c.loop)) {
      at = length > 0 ? reached : 0;
      Apply();
      if (self && playing >= 0) RunCues(from, at);
      return;
    }
    // The clip ends in this frame, or has ended before and nothing follows.
    int next = c.loop ? playing : c.then.empty() ? -1 : Find(clip, c.then);
    if (from >= length && next < 0) return;
    at = length;
    Apply();
    if (!self || playing < 0) return;
    RunCues(from, length);
    if (!self || playing < 0 || triggered >= 0 || next < 0) return;
    seconds = reached - length;
    if (next == playing && c.loop) {
      seconds = std::fmod(seconds, length);
      at = 0;
      for (auto& p : parts) p.done = p.done && p.instant;
    } else {
      Go(next);
    }
    from = before;
  }
}
