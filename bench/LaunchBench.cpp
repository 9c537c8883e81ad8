// From the start of a second launch until the title takes taps, at 60 frames a second by the wall clock.
// Against the offline stand-in, the login may cost 0.2 s; nothing without a network; 15 s when its calls get
// no answer.
#include <benchmark/benchmark.h>

#include <chrono>
#include <filesystem>

#include "data/PlayerPrefsManager.h"
#include "engine/Device.h"
#include "engine/Driver.h"
#include "engine/Files.h"
#include "game/Game.h"
#include "game/SelfPlay.h"
#include "server/Server.h"

namespace {

using Clock = std::chrono::steady_clock;
enum class Backend { STAND_IN, EMBEDDED, NO_NETWORK, SILENT };

double SecondsToTitle(const std::string& folder, Backend backend) {
  std::optional<server::Server> silent;
  if (backend == Backend::SILENT) {
    silent.emplace(server::Server::Options{.file = folder + "/server.db"});
    silent->Fail("", {.answer = server::Fault::SILENCE, .times = server::Fault::Always});
  }
  const auto start = Clock::now();
  Driver play(
      [&](Engine& engine) {
        PlayerPrefsManager::SetGDPR();
        PlayerPrefsManager::AcceptCCPA();
        PlayerPrefsManager::SetCCPADisplayed();
        if (backend == Backend::NO_NETWORK) Device::PretendNetwork(Reachability::NONE);
        StartGame(engine,
                  {.online = backend != Backend::STAND_IN, .serverInProcess = silent ? &*silent : nullptr});
      },
      {.drawing = false, .data = folder});
  // As with a window: a frame waits for its turn, and counts the time that has really passed.
  for (auto last = Clock::now(); !Newcomer(play).Sees("Title/Play");) {
    std::this_thread::sleep_until(last + std::chrono::microseconds(16667));
    const auto before = std::exchange(last, Clock::now());
    Engine::Get().Frame(std::chrono::duration<double>(last - before).count());
  }
  return std::chrono::duration<double>(Clock::now() - start).count();
}

void SecondLaunch(benchmark::State& state, Backend backend) {
  std::string folder = std::filesystem::temp_directory_path() / "plok-launch-XXXXXX";
  if (!mkdtemp(folder.data())) return state.SkipWithError("no folder");
  SecondsToTitle(folder, Backend::EMBEDDED);
  std::vector<double> later;
  for (auto _ : state) {
    const double standIn = SecondsToTitle(folder, Backend::STAND_IN), own = SecondsToTitle(folder, backend);
    state.SetIterationTime(own);
    later.push_back(own - standIn);
  }
  std::ranges::sort(later);
  state.counters["later_than_the_stand_in_s"] = later[later.size() / 2];
  Files::Remove(folder);
}

BENCHMARK_CAPTURE(SecondLaunch, online, Backend::EMBEDDED)
    ->UseManualTime()
    ->Unit(benchmark::kSecond)
    ->Iterations(5);
BENCHMARK_CAPTURE(SecondLaunch, no_network, Backend::NO_NETWORK)
    ->UseManualTime()
    ->Unit(benchmark::kSecond)
    ->Iterations(5);
BENCHMARK_CAPTURE(SecondLaunch, silent, Backend::SILENT)
    ->UseManualTime()
    ->Unit(benchmark::kSecond)
    ->Iterations(1);

}  // namespace
