// What saving one level's result costs the frame: results, map and goods, with many levels played.
#include <benchmark/benchmark.h>

#include "backend/connection/OfflineBackend.h"
#include "data/PlokPlayerProgress.h"
#include "data/records/PlokLevels.h"
#include "data/synced/Services.h"
#include "engine/Engine.h"
#include "engine/Scene.h"
#include "framework/CoroutineExecutor.h"
#include "framework/IInternetConnectivity.h"
#include "framework/ServiceLocator.h"

namespace {

struct NoConnection final : IInternetConnectivity {
  bool IsOnline() const override { return false; }
  void Init() override {}
};

// To be under 1 ms. The files are written behind the game's back.
void SaveOneResult(benchmark::State& state) {
  Engine engine({.drawing = false, .data = "/tmp/plok-bench"});
  ContainerBuilder builder;
  builder.RegisterInstance(*NewObject("Executor")->Add<CoroutineExecutor>()).As<ICoroutineExecutor>();
  builder.Register<NoConnection>().As<IInternetConnectivity>().SingleInstance();
  RegisterOfflineBackend(builder);
  RegisterDataServices(builder);
  ServiceLocator::state.container = builder.Build();
  {
    PlokPlayerProgress progress;
    for (int i = 1; i <= state.range(0); i++)
      progress.Levels()->SetLevel("lv" + std::to_string(i), 12345 + i, 3);
    int score = 0;
    for (auto _ : state) {
      progress.Levels()->SetLevel("lv7", score++, 3);
      progress.SaveLevels();
      progress.SaveMap();
      progress.SaveInventory();
    }
  }
  ServiceLocator::state = {};
}
BENCHMARK(SaveOneResult)->Arg(300)->Arg(3000)->Unit(benchmark::kMicrosecond);

}  // namespace
