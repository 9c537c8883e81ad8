// The board without a window: a whole level at least 300 times faster than real time, and the fullest board in cascade.
#include <benchmark/benchmark.h>

#include <cstdlib>

#include "board/LevelPlayer.h"
#include "board/SampleLevels.h"
#include "engine/Engine.h"
#include "shell/MainManager.h"

namespace {

EngineOptions Unseen() { return {.drawing = false, .data = "/tmp/plok-bench", .seed = 1}; }

// timesRealTime: seconds of play for each second of work.
void PlayLevel(benchmark::State& state) {
  Engine engine{Unseen()};
  MainManager::ResetState();
  MainManager::state.worldLevelNum = 40;
  auto levels = ShippedLevels();
  double played = 0;
  std::uint64_t seed = 1;
  for (auto _ : state) played += LevelPlayer{.seed = seed++}.Play(levels[seed % levels.size()]).seconds;
  state.counters["timesRealTime"] = benchmark::Counter(played, benchmark::Counter::kIsRate);
}
BENCHMARK(PlayLevel)->Unit(benchmark::kMillisecond);

// 77 bricks, all falling and blasting.
void FullBoard(benchmark::State& state) {
  Engine engine{Unseen()};
  MainManager::ResetState();
  MainManager::state.worldLevelNum = 40;
  auto level = RandomLevel(1);
  BareBoard bare(level);
  bare.Settle();
  int round = 0;
  for (auto _ : state) {
    if (round++ % 60 == 0) {
      state.PauseTiming();
      GameControl& board = *bare.board;
      board.gameState = GameState::TOUCH;
      for (int y = board.yF - 1; y >= board.yI; y--)
        for (int x = 0; x < board.w; x++)
          if (!board.BrickAt(x, y)) board.CreateBrick(x, y, 1 + (x + y + round) % 3, "", SpawnType::NONE, BoosterType::NONE);
      for (auto& brick : board.Bricks())
        if (brick) brick->AddHit(0.02f * float(brick->x), brick->x, brick->y);
      board.checkForMatches = true;
      state.ResumeTiming();
    }
    engine.Frame(1.0 / 60);
  }
}
BENCHMARK(FullBoard)->Unit(benchmark::kMicrosecond);

}  // namespace
