#include "engine/Driver.h"

#include <fmt/format.h>

#include <stdexcept>

#include "engine/Device.h"
#include "engine/DeviceClock.h"
#include "engine/Input.h"
#include "engine/Text.h"
#include "engine/Time.h"

Driver::Driver(Start start, EngineOptions o) : start(std::move(start)), options(std::move(o)) {
  options.window = false;
  DeviceClock::PretendError(0);
  DeviceClock::PretendJourney(0);
  if (!options.seed) options.seed = 1;
  if (!options.utcMilliseconds)
    options.utcMilliseconds = Calendar::ToUtcMilliseconds({.year = 2024, .month = 5, .hour = 12}, false);
  Begin();
}

Driver::~Driver() = default;

void Driver::Begin() {
  engine = std::make_unique<Engine>(options);
  if (start) start(*engine);
  Frames();
}

void Driver::Restart(double away) {
  options.utcMilliseconds = engine->clock.utcMilliseconds + std::int64_t(away * 1000);
  engine.reset();
  Begin();
}

void Driver::Frames(int count) {
  for (int i = 0; i < count; i++) engine->Frame(FrameTime);
}

void Driver::Play(double seconds) {
  for (double end = Time::Real() + seconds - FrameTime / 2; Time::Real() < end;) Frames();
}

bool Driver::Until(const std::function<bool()>& condition, double limit) {
  for (double end = Time::Real() + limit; !condition(); Frames())
    if (Time::Real() > end) return false;
  return true;
}

void Driver::WaitFor(std::string_view path, double limit) {
  if (!Until([&] { return Shows(path); }, limit))
    throw std::runtime_error(fmt::format("no {} after {} s; there are:\n{}", path, limit, Tree()));
}

void Driver::WaitForEnd(std::string_view path, double limit) {
  if (!Until([&] { return !Shows(path); }, limit))
    throw std::runtime_error(fmt::format("{} is still there after {} s", path, limit));
}

Ref<SceneObject> Driver::Find(std::string_view path) const {
  std::vector<std::string_view> names;
  for (std::size_t end; (end = path.find('/')) != path.npos; path.remove_prefix(end + 1))
    names.push_back(path.substr(0, end));
  names.push_back(path);

  // The names may skip levels: "UITip/Yes" finds it wherever it is below UITip.
  Ref<SceneObject> found;
  auto search = [&](auto& self, const Ref<SceneObject>& object, std::size_t matched) -> void {
    if (!object->ActiveSelf()) return;
    if (object->name == names[matched]) matched++;
    if (matched == names.size()) {
      found = object;
      matched--;
    }
    for (auto& child : object->Children()) self(self, child, matched);
  };
  for (auto& root : SceneRoots()) search(search, root, 0);
  return found;
}

Ref<SceneObject> Driver::Get(std::string_view path) const {
  auto found = Find(path);
  if (!found) throw std::runtime_error(fmt::format("no {}; there are:\n{}", path, Tree()));
  return found;
}

std::string Driver::Label(std::string_view path) const {
  auto label = Get(path)->GetInChildren<Text>();
  if (!label) throw std::runtime_error(fmt::format("{} has no text", path));
  return label->text;
}

std::string Driver::Tree() const {
  std::string out;
  auto list = [&](auto& self, const Ref<SceneObject>& object, std::size_t depth) -> void {
    if (!object->ActiveSelf()) return;
    out += std::string(depth * 2, ' ') + object->name;
    if (auto text = object->Get<Text>()) out += fmt::format(" \"{}\"", text->text);
    out += '\n';
    for (auto& child : object->Children()) self(self, child, depth + 1);
  };
  for (auto& root : SceneRoots()) list(list, root, 0);
  return out;
}

Picture Driver::TakePicture() const { return Device::CaptureScreen(); }

void Driver::SavePicture(const std::string& file) const {
  if (!TakePicture().Save(file)) throw std::runtime_error("no picture could be saved as " + file);
}

void Driver::Tap(std::string_view path) {
  auto wanted = Get(path);
  Vec2 place = wanted->WorldArea().Center();
  auto within = [](Ref<SceneObject> inner, const Ref<SceneObject>& outer) {
    for (; inner; inner = inner->Parent())
      if (inner == outer) return true;
    return false;
  };
  auto hits = Input::RaycastAll(place);
  if (hits.empty()) throw std::runtime_error(fmt::format("{} takes no taps, or is off the screen", path));
  auto top = hits.front().object;
  if (!within(top, wanted) && !within(wanted, top))
    throw std::runtime_error(fmt::format("{} is covered by {}", path, top->name));
  Tap(place);
}

void Driver::Tap(Vec2 world) {
  Input::Press(world);
  Frames(2);
  Input::Release();
  Frames(2);
}

void Driver::Drag(Vec2 from, Vec2 to, double seconds) {
  Input::Press(from);
  Frames();
  int steps = std::max(1, int(seconds / FrameTime));
  for (int i = 1; i <= steps; i++) {
    Input::MoveTo(from + (to - from) * (float(i) / float(steps)));
    Frames();
  }
  Input::Release();
  Frames(2);
}

void Driver::Back() {
  Input::PressKey("Escape");
  Frames(2);
}

void Driver::Type(std::string_view text) {
  Input::Type(text);
  Frames(2);
}
