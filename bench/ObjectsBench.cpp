// Objects and routines: waiting costs next to nothing, a window opens within a fraction of a frame.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

#include "engine/Engine.h"
#include "engine/Graphic.h"
#include "engine/Layout.h"
#include "engine/Scene.h"
#include "engine/Widgets.h"
#include "engine/drawing/Stage.h"

// Counts what is allocated: a frame of waiting routines must not.
static std::size_t allocations = 0;
void* operator new(std::size_t size) {
  allocations++;
  if (void* p = std::malloc(size)) return p;
  throw std::bad_alloc();
}
void operator delete(void* p) noexcept { std::free(p); }
void operator delete(void* p, std::size_t) noexcept { std::free(p); }

namespace {

struct Waiter final : Component {
  bool never = false;
  int steps = 0;
  Routine Sleep() { co_await Seconds(1e6f); }
  Routine WaitForIt() {
    co_await Until([this] { return never; });
  }
  Routine Loop() {
    for (;;) {
      co_await NextFrame();
      steps++;
    }
  }
};
const Register<Waiter> waiter;

constexpr int Count = 10000;

template <Routine (Waiter::*Wait)()>
void Routines(benchmark::State& state) {
  Engine engine{{.drawing = false}};
  auto w = NewObject("waiter")->Add<Waiter>();
  for (int i = 0; i < Count; i++) w->StartRoutine((*w.*Wait)());
  for (int i = 0; i < 3; i++) engine.Frame(1.0 / 60);
  std::size_t before = allocations;
  for (auto _ : state) engine.Frame(1.0 / 60);
  state.counters["allocations"] = double(allocations - before) / double(state.iterations());
}
BENCHMARK(Routines<&Waiter::Sleep>)->Name("Routines/10000InSeconds")->Unit(benchmark::kMicrosecond);
BENCHMARK(Routines<&Waiter::WaitForIt>)->Name("Routines/10000InUntil")->Unit(benchmark::kMicrosecond);
BENCHMARK(Routines<&Waiter::Loop>)->Name("Routines/10000LoopsOfNextFrame")->Unit(benchmark::kMicrosecond);

// A window as they are: a panel, rows of pictures, buttons with pictures in them.
Ref<SceneObject> NewPopup(int objects) {
  auto root = NewObject("Popup");
  root->SetActive(false);
  root->Add<CanvasGroup>();
  auto panel = NewObject("Panel", root);
  panel->Add<Image>();
  for (int made = 2; made < objects; made += 2) {
    auto button = NewObject("Button", panel);
    button->Add<Image>();
    button->Add<Button>()->click = "Buy 3";
    NewObject("Icon", button)->Add<Image>();
  }
  return root;
}

void Clone(benchmark::State& state) {
  Engine engine{{.drawing = false}};
  auto popup = NewPopup(60);
  auto stage = NewObject("stage");
  for (auto _ : state) {
    auto copy = Instantiate(popup, stage);
    copy->SetActive(true);
    state.PauseTiming();
    Destroy(copy);
    engine.Frame(1.0 / 60);
    state.ResumeTiming();
  }
}
BENCHMARK(Clone)->Name("Clone/PopupOf60")->Unit(benchmark::kMicrosecond);

void Idle(benchmark::State& state) {
  Engine engine{{.drawing = false}};
  for (int i = 0; i < 5; i++) Instantiate(NewPopup(60))->SetActive(true);
  for (int i = 0; i < 3; i++) engine.Frame(1.0 / 60);
  for (auto _ : state) engine.Frame(1.0 / 60);
}
BENCHMARK(Idle)->Name("Idle/ScreenOf300")->Unit(benchmark::kMicrosecond);

// Rows of a scrolling list, of which eight can be seen. Layout, and what drawing asks before SDL.
void List(benchmark::State& state) {
  Engine engine{{}};
  auto list = NewObject("list");
  list->size = {6, 8};
  list->Add<ClipArea>();
  auto content = NewObject("content", list);
  content->size = {6, 0};
  content->Add<LayoutGroup>()->fitSize = true;
  for (int i = 0; i < state.range(0); i++) {
    auto row = NewObject("row", content);
    row->size = {6, 1};
    row->Add<Image>();
    for (int k = 0; k < 9; k++) NewObject("picture", row)->Add<Image>();
  }
  auto scroll = list->Add<ScrollArea>();
  float at = 0;
  for (auto _ : state) {
    scroll->SetOffset({0, at = std::fmod(at + 0.01f, 2.0f)});
    engine.Frame(1.0 / 60);
    Stage::Get().Collect();
  }
}
BENCHMARK(List)->Name("List/ScrollingRows")->Arg(10)->Arg(1000)->Unit(benchmark::kMicrosecond);

}  // namespace
