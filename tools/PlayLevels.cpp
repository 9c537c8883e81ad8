// Plays every shipped level and a set of made-up ones through taps, without a window, and tells what came of
// it: a crash, a board that never settles, and how hard each level is.
//
//   plok_levels                       10000 games over all levels
//   plok_levels --games 500           as many
//   plok_levels --level 12 --games 200
//
// Ends with 1 when a board got stuck or a shipped normal level was never won.
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "board/LevelPlayer.h"
#include "board/SampleLevels.h"
#include "data/PlayerPrefsManager.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "shell/MainManager.h"

namespace {

struct Tally {
  int games = 0, won = 0, stuck = 0;
  double moves = 0, left = 0, seconds = 0;
  int stars[4] = {};
};

void Play(std::shared_ptr<Level> level, std::uint64_t seed, bool wild, Tally& tally, const char* kind) {
  // Each game is played by the same newcomer to the level.
  MainManager::state.worldLevelNum = std::max(1, level->num);
  MainManager::state.worldLevelId = MainManager::state.worldLevelNum - 1;
  MainManager::state.hatTrickItems = 0;
  level->status = {};
  PlayerPrefsManager::ResetState();
  PlayedLevel result = LevelPlayer{.seed = seed, .wild = wild}.Play(level);
  if (!result.stuck.empty()) {
    std::printf("STUCK  %s level %d, seed %llu%s: %s\n", kind, level->num,
                static_cast<unsigned long long>(seed), wild ? ", wild" : "", result.stuck.c_str());
    tally.stuck++;
  }
  tally.games++;
  tally.won += result.Won();
  tally.moves += result.moves;
  tally.left += result.Won() ? result.movesLeft : 0;
  tally.seconds += result.seconds;
  tally.stars[result.stars]++;
}

}  // namespace

int main(int count, char** words) {
  int games = 10000, only = 0;
  for (int i = 1; i < count; i++) {
    std::string word = words[i];
    if (word == "--games" && i + 1 < count)
      games = std::atoi(words[++i]);
    else if (word == "--level" && i + 1 < count)
      only = std::atoi(words[++i]);
    else
      return std::printf("plok_levels [--games N] [--level NUMBER]\n"), 2;
  }
  std::string home = std::filesystem::temp_directory_path() / "plok-levels-XXXXXX";
  if (!mkdtemp(home.data())) return 1;
  SetLogSink([](Severity severity, std::string_view text) {
    if (severity == Severity::ERROR) std::printf("%.*s\n", int(text.size()), text.data());
  });

  bool good = true;
  {
    Engine engine{{.drawing = false, .data = home, .seed = 1, .utcMilliseconds = 1'790'000'000'000}};
    auto levels = ShippedLevels();
    if (only) std::erase_if(levels, [&](auto& level) { return level->num != only; });
    // Half the games belong to the shipped levels; every fourth of them, and all made-up ones, are played
    // wildly.
    int each = std::max(1, games / std::max(1, int(levels.size())) / (only ? 1 : 2));
    std::printf("level  games   won  moves  left   secs  stars 0/1/2/3\n");
    int played = 0;
    for (auto& level : levels) {
      Tally tally;
      for (int i = 1; i <= each; i++, played++)
        Play(level, std::uint64_t(i), !only && i % 4 == 0, tally, "shipped");
      double n = tally.games;
      std::printf("%5d %6d %4.0f%% %6.1f %5.1f %6.1f  %d/%d/%d/%d%s\n", level->num, tally.games,
                  100 * tally.won / n, tally.moves / n, tally.won ? tally.left / tally.won : 0,
                  tally.seconds / n, tally.stars[0], tally.stars[1], tally.stars[2], tally.stars[3],
                  level->isLevelBonus ? "  bonus" : "");
      good &= tally.stuck == 0 && (level->isLevelBonus || tally.won > 0);
    }
    Tally madeUp;
    for (int seed = 1; !only && played < games; seed++, played++)
      Play(RandomLevel(std::uint64_t(seed)), std::uint64_t(seed), true, madeUp, "made-up");
    std::printf("made-up: %d games, %d won, %d stuck\n", madeUp.games, madeUp.won, madeUp.stuck);
    good &= madeUp.stuck == 0;
  }
  std::filesystem::remove_all(home);
  return good ? 0 : 1;
}
