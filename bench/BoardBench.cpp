// The board without a window: a whole level at least 300 times faster than real time, and the fullest board in cascade.
#include <benchmark/benchmark.h>

#include <cstdlib>

#include "board/autoplay/LevelPlayer.h"
#include "board/autoplay/SampleLevels.h"
#include "data/LevelFile.h"
#include "data/state/LevelState.h"
#include "data/state/ProgressState.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "framework/Json.h"
#include "game/Game.h"

namespace {

EngineOptions Unseen() {
  SetLogSink([](Severity, std::string_view) {});
  return {.drawing = false, .data = "/tmp/plok-bench", .seed = 1};
}

// timesRealTime: seconds of play for each second of work.
void PlayLevel(benchmark::State& state) {
  Engine engine{Unseen()};
  progressState.worldLevelNum = 40;
  auto levels = ShippedLevels();
  double played = 0;
  std::uint64_t seed = 1;
  for (auto _ : state) played += LevelPlayer{.seed = seed++}.Play(levels[seed % levels.size()]).seconds;
  state.counters["timesRealTime"] = benchmark::Counter(played, benchmark::Counter::kIsRate);
}
BENCHMARK(PlayLevel)->Unit(benchmark::kMillisecond);

std::shared_ptr<Level> FullLevel() {
  JsonValue rows = JsonValue::Array();
  for (int y = 0; y < 9; y++) {
    JsonValue row = JsonValue::Array();
    for (int x = 0; x < 7; x++) row.Add(std::to_string(1 + (x + 2 * y) % 5));
    rows.Add(row);
  }
  auto level = std::make_shared<Level>();
  level->num = 20;
  LevelFile::LoadParts(*level, JsonValue::Array({JsonValue::Object({{"CELLMAP", rows}, {"COLORS", 5}})}), 10);
  return level;
}

// A board filled again and again while its bricks blast and fall.
void Rage(benchmark::State& state, Engine& engine, GameControl& board) {
  Random chance(1);
  double bricks = 0, active = 0;
  for (auto _ : state) {
    for (int x = 0; x < board.w; x++)
      if (board.GetFirstEmptyRow(x) >= 0)
        board.CreateBrick(x, board.yI, chance.Range(1, 3), "", SpawnType::TUTORIAL, BoosterType::NONE);
    if (auto brick = board.BrickAt(chance.Range(0, 6), chance.Range(0, 9)))
      brick->AddHit(0, brick->x, brick->y);
    board.gameState = GameState::TUTORIAL;  // matches while bricks fall
    board.tutorialPause = 1e9f;
    engine.Frame(1.0 / 60);
    bricks += double(board.Bricks().size());
    active += board.ActiveBricks();
  }
  state.counters["bricks"] = bricks / double(state.iterations());
  state.counters["active"] = active / double(state.iterations());
}

void FullBoard(benchmark::State& state) {
  Engine engine{Unseen()};
  progressState.worldLevelNum = 40;
  BareBoard bare(FullLevel());
  bare.Settle();
  Rage(state, engine, *bare.board);
}
BENCHMARK(FullBoard)->Unit(benchmark::kMicrosecond);

// The same in its scene, with all pictures and effects; only the drawing is left out.
void FullBoardWithEffects(benchmark::State& state) {
  Engine engine{Unseen()};
  PrepareGame(engine, {});
  progressState.worldLevelNum = 40;
  levelState.currentLevel = FullLevel();
  Scenes::Load("Game");
  for (int i = 0; i < 300; i++) engine.Frame(1.0 / 60);
  Rage(state, engine, *GameControl::Instance);
}
BENCHMARK(FullBoardWithEffects)->Unit(benchmark::kMicrosecond);

}  // namespace
