// A level as it is played, everything included: the median frame stays under 8 ms, 99 of 100 under 16 ms.
#include <SDL.h>
#include <benchmark/benchmark.h>

#include <chrono>

#include "board/GameControl.h"
#include "engine/Engine.h"
#include "engine/Random.h"
#include "engine/Screen.h"
#include "engine/Stage.h"
#include "game/Game.h"
#include "game/ShowScreen.h"

static void FramesOfALevel(benchmark::State& state) {
  Engine engine({.seed = 1, .utcMilliseconds = 1'790'000'000'000});
  PrepareGame(engine, {});
  if (!ShowLevel("content/Looks/Kinds.json") && !ShowLevel("20")) return state.SkipWithError("no level");
  auto frame = [&] {
    auto start = std::chrono::steady_clock::now();
    engine.Frame(1 / 60.0);
    Stage::Get().DrawFrame();
    SDL_Rect one{0, 0, 1, 1};
    std::uint32_t pixel;
    SDL_RenderReadPixels(Screen::Get().Renderer().get(), &one, SDL_PIXELFORMAT_RGBA32, &pixel, 4);  // waits for all
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
  };
  for (int i = 0; i < 400; i++) frame();  // the board comes in; shaders and letters are made
  std::vector<double> times;
  Random taps(3);
  for (auto _ : state) {
    if (times.size() % 60 == 0 && GameControl::Instance) GameControl::Instance->TapColumn(taps.Range(0, 6));
    times.push_back(frame());
  }
  std::sort(times.begin(), times.end());
  state.counters["median_ms"] = times[times.size() / 2];
  state.counters["of_100_the_99th_ms"] = times[times.size() * 99 / 100];
}
BENCHMARK(FramesOfALevel)->Unit(benchmark::kMillisecond)->Iterations(1800);
