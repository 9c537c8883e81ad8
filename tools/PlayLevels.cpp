// Plays levels through taps, without a window, and tells what came of it.
//
//   plok_levels                 every shipped level 200 times as a sensible player would, beside the curve that
//                               content/Files/levels.txt asks for
//   plok_levels --level 12      only that one
//   plok_levels --games 50      as many times
//   plok_levels --wild 10000    that many games over all shipped levels and made-up ones, with throws into
//                               cascades, boosters, undos and continues at random moments
//
// Ends with 1 when a board got stuck, a shipped level was never won, or one is off the curve.
#include <unistd.h>

#include <climits>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <sstream>

#include "board/autoplay/LevelPlayer.h"
#include "board/autoplay/SampleLevels.h"
#include "data/PlayerPrefsManager.h"
#include "data/state/HatTrickState.h"
#include "data/state/ProgressState.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Resources.h"

namespace {

struct Tally {
  int games = 0, won = 0, stuck = 0, coins = 0;
  double moves = 0, left = 0, seconds = 0;
  int stars[4] = {};
  int Share() const { return games ? (100 * won + games / 2) / games : 0; }
};

// Each game is played by somebody who sees the level for the first time, on an ordinary day.
void Play(std::shared_ptr<Level> level, std::uint64_t seed, bool wild, Tally& tally, const char* kind) {
  progressState.worldLevelNum = std::max(1, level->num);
  progressState.worldLevelId = progressState.worldLevelNum - 1;
  hatTrickState.hatTrickItems = 0;
  level->status = {};
  PlayerPrefsManager::state = {};
  PlayerPrefsManager::state.dynamicSeed = level->seed;
  PlayerPrefsManager::state.dynamicLastDayPlayed = INT_MAX;
  PlayedLevel result = LevelPlayer{.seed = seed, .wild = wild}.Play(level);
  if (!result.stuck.empty()) {
    std::printf("STUCK  %s level %d, seed %llu%s: %s\n", kind, level->num,
                static_cast<unsigned long long>(seed), wild ? ", wild" : "", result.stuck.c_str());
    tally.stuck++;
  }
  tally.games++;
  tally.won += result.Won();
  tally.coins += result.coins;
  tally.moves += result.moves;
  tally.left += result.Won() ? result.movesLeft : 0;
  tally.seconds += result.seconds;
  if (result.Won()) tally.stars[result.stars]++;
}

// The share of games that each level should be won in, by its number; and what it is there for.
struct Wanted {
  int share = 0;
  std::string purpose;
};
std::map<int, Wanted> ReadCurve() {
  std::map<int, Wanted> curve;
  std::istringstream lines(TextAsset::Load("Files/levels")->text);
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    int number;
    Wanted wanted;
    if (words >> number >> wanted.share && std::getline(words >> std::ws, wanted.purpose))
      curve[number] = wanted;
  }
  return curve;
}

bool Measure(int games, int only) {
  constexpr int Tolerance = 10;
  const auto curve = ReadCurve();
  bool good = true;
  std::printf("level  won  wanted  moves  left  stars 1/2/3 %%  secs\n");
  for (auto& level : ShippedLevels()) {
    if (only && level->num != only) continue;
    Tally tally;
    for (int i = 1; i <= games; i++) Play(level, std::uint64_t(i), false, tally, "shipped");
    const double n = games, won = std::max(1, tally.won);
    good &= tally.stuck == 0;
    if (level->isLevelBonus) {
      std::printf("bonus   %.1f coins in %.0f s\n", tally.coins / n, tally.seconds / n);
      good &= tally.coins > 0;
      continue;
    }
    auto wanted = curve.find(level->num);
    const bool off = wanted == curve.end() || std::abs(wanted->second.share - tally.Share()) > Tolerance;
    good &= tally.won > 0 && !off;
    auto percent = [&](int stars) { return int(100 * tally.stars[stars] / won + 0.5); };
    std::printf("%5d %3d%%  %5d%%  %5.1f  %4.1f    %3d/%3d/%3d  %4.0f  %s%s%s\n", level->num, tally.Share(),
                wanted == curve.end() ? 0 : wanted->second.share, tally.moves / n, tally.left / won,
                percent(1), percent(2), percent(3), tally.seconds / n, level->hard ? "HARD " : "",
                wanted == curve.end() ? "" : wanted->second.purpose.c_str(), off ? "  <- OFF THE CURVE" : "");
  }
  return good;
}

bool PlayWildly(int games) {
  Tally shipped, madeUp;
  auto levels = ShippedLevels();
  for (int i = 0; i < games; i++) {
    const auto seed = std::uint64_t(i + 1);
    if (i % 2)
      Play(RandomLevel(seed), seed, true, madeUp, "made-up");
    else
      Play(levels[std::size_t(i / 2) % levels.size()], seed, i % 8 != 0, shipped, "shipped");
  }
  for (auto& [name, tally] : {std::pair{"shipped", shipped}, {"made-up", madeUp}})
    std::printf("%s: %d games, %d won, %d stuck\n", name, tally.games, tally.won, tally.stuck);
  return shipped.stuck + madeUp.stuck == 0;
}

}  // namespace

int main(int count, char** words) {
  int games = 200, only = 0, wild = 0;
  const std::map<std::string, int*> options = {{"--games", &games}, {"--level", &only}, {"--wild", &wild}};
  for (int i = 1; i < count; i += 2) {
    auto option = options.find(words[i]);
    if (option == options.end() || i + 1 == count || (*option->second = std::atoi(words[i + 1])) < 1)
      return std::printf("plok_levels [--games N] [--level NUMBER] [--wild GAMES]\n"), 2;
  }
  std::string home = std::filesystem::temp_directory_path() / "plok-levels-XXXXXX";
  if (!mkdtemp(home.data())) return 1;
  SetLogSink([](Severity severity, std::string_view text) {
    if (severity == Severity::ERROR) std::printf("%.*s\n", int(text.size()), text.data());
  });
  bool good;
  {
    Engine engine{{.drawing = false, .data = home, .seed = 1, .utcMilliseconds = 1'790'000'000'000}};
    good = wild ? PlayWildly(wild) : Measure(games, only);
  }
  std::filesystem::remove_all(home);
  return good ? 0 : 1;
}
