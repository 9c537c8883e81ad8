// The real board without its look and without the scene "Game", stepped by the caller. The level player and
// the tests of the rules play on it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "board/GameControl.h"
#include "board/LevelScreen.h"
#include "data/Level.h"
#include "framework/MessageHub.h"

// The panels around a board that nobody sees: notes what they are told, and keeps the clock of a bonus level.
class BareScreen final : public Component, public LevelScreen {
 public:
  enum class End { NONE, WON, BOARD_FULL, OUT_OF_MOVES, TIME_UP };
  End end = End::NONE;
  std::vector<std::string> banners;
  int streak = 0, coins = 0;
  float bonusTime = 30;  // seconds

  void ShowBanner(std::string_view key, float) override { banners.emplace_back(key); }
  int Streak() override { return streak; }
  void SetStreak(int count) override { streak = count; }
  void StartBonusTime() override { bonusRuns = true; }
  void EndBonusTime() override { bonusTime = 0; }
  bool BonusTimeIsUp() override { return bonusTime <= 0; }
  void CountBonusCoins(int n) override { coins += n; }
  void LevelFailed(float) override { end = End::BOARD_FULL; }
  void ShowSkipOverlay(bool show) override { skip = show; }
  void OpenVictory() override { end = End::WON; }
  void OpenBonusResult(float) override { end = End::TIME_UP; }
  void DashLevelCompleted() override { end = End::WON; }
  void OnUpdate() override;

 private:
  bool bonusRuns = false, skip = false;
};

// A board with its line, as the scene "Game" has them, for the time of its own life. The
// level must have its parts. Chance is seeded: two boards with one seed and the same taps end alike.
class BareBoard final : public Tracked {
 public:
  explicit BareBoard(std::shared_ptr<Level> level, std::uint64_t seed = 1);
  ~BareBoard() override;

  // Steps the engine, 60 frames a second.
  void Run(float seconds);
  // Until it accepts a tap and nothing is under way any more, or the level has ended. False: neither after
  // that time.
  bool Settle(float seconds = 10);
  bool Quiet() const;
  // What is wrong with the grid, or empty: every brick's cells point back to it, and nothing stands anywhere
  // else.
  std::string Fault() const;

  Ref<SceneObject> root;
  Ref<BareScreen> screen;
  Ref<GamePotline> line;
  Ref<GameControl> board;
  MessageHub hub;
  struct Move {
    bool match;
    int groups;
    bool operator==(const Move&) const = default;
  };
  std::vector<Move> moves;  // as the board reported them
};
