// The world at the start of the game: 300 levels in under 30 ms, 3,000 in under ten times that.
#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

#include "data/DataManager.h"
#include "data/LevelFile.h"
#include "engine/Engine.h"

namespace {

std::string Folder(int sections) {
  const std::string folder = std::filesystem::temp_directory_path() / fmt::format("plok-bench-{}", getpid());
  std::filesystem::create_directories(folder + "/Files");
  std::string rows;
  for (int r = 0; r < 12; r++)
    rows += fmt::format("{}[\"{}\",\"b12\",\"{}\",\"\",\"jj4\",\"3\",\"lc2\"]", r ? "," : "", r ? "1" : "",
                        r ? "i3" : "");
  std::string levels;
  for (int i = 0; i < 16; i++)
    levels += fmt::format(
        "{}{{{}\"POT\":30,\"SEED\":3,\"DATA\":[{{\"CELLMAP\":[{}],\"NEXT\":\"123412\",\"COLORS\":4}}]}}",
        i ? "," : "", i == 15 ? "\"BONUS\":1," : "", rows);
  for (int s = 1; s <= sections; s++)
    std::ofstream(folder + "/Files/" + LevelFile::SectionName(s) + ".json")
        << "{\"DATA\":[" << levels << "]}";
  return folder;
}

void LoadWorld(benchmark::State& state) {
  const std::string folder = Folder(int(state.range(0)) / 15);
  std::size_t levels = 0;
  for (auto _ : state) {
    Engine engine(EngineOptions{.drawing = false, .content = folder, .data = folder});
    auto data = DataManager::Instance();
    auto start = std::chrono::steady_clock::now();
    data->LoadSectionsData();
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    levels = data->levelList.size();
  }
  std::filesystem::remove_all(folder);
  if (levels != std::size_t(state.range(0))) state.SkipWithError("levels are missing");
}
BENCHMARK(LoadWorld)->Arg(300)->Arg(3000)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
