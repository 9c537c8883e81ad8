// What telling of a won level costs the main thread, with the stream on and the twins writing their files.
#include <benchmark/benchmark.h>

#include "analytics/DeltaDNAManager.h"
#include "analytics/MissionEvent.h"
#include "data/PlokConfigurations.h"
#include "data/records/FeatureFlags.h"
#include "engine/Driver.h"
#include "engine/Files.h"
#include "game/Game.h"

namespace {

// To be under 10 µs. One event at a time, as in a game: the loops are asleep when it comes.
void MissionCompleted(benchmark::State& state) {
  const std::string folder = "/tmp/plok-bench-telemetry";
  {
    Driver play([](Engine& engine) { PrepareGame(engine, {}); }, {.drawing = false, .data = folder});
    play.Play(1);
    PlokConfigurations().FeatureFlags()->clientEventStream = true;
    const MissionEvent mission{.missionStartTimestamp = "2024-05-01 12:00:00", .missionDuration = 61.25f};
    std::vector<double> times;
    for (auto _ : state) {
      const auto start = std::chrono::steady_clock::now();
      DeltaDNAManager::EventMissionCompleted(mission);
      times.push_back(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
      state.SetIterationTime(times.back());
      std::this_thread::sleep_for(std::chrono::microseconds(500));
    }
    std::ranges::sort(times);
    state.counters["median"] = times[times.size() / 2];
    state.counters["95 of 100"] = times[times.size() * 95 / 100];
  }
  Files::Remove(folder);
}
BENCHMARK(MissionCompleted)->UseManualTime()->Iterations(5000)->Unit(benchmark::kMicrosecond);

}  // namespace
