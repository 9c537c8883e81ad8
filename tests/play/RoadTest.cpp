// The road from the first launch through levels, doors and losses, walked by taps only.
#include <gtest/gtest.h>

#include "board/GameControl.h"
#include "board/LevelPlayer.h"
#include "data/DataManager.h"
#include "data/PlayerPrefsManager.h"
#include "engine/Driver.h"
#include "engine/Input.h"
#include "engine/Widgets.h"
#include "game/Game.h"
#include "map/Map.h"
#include "map/MapLevel.h"
#include "shell/MainManager.h"

namespace {

bool OnTheMap() { return Scenes::ActiveName() == "Map"; }
bool MapIsFree() { return OnTheMap() && Map::Instance && Map::Instance->dragActive; }

// Taps what the screen offers, like somebody who wants to get on.
class Newcomer {
 public:
  explicit Newcomer(Driver& play) : play(play) {}

  // False: it has not come to that within so many seconds of the game.
  bool PlaysUntil(const std::function<bool()>& there, double seconds) {
    for (double spent = 0, pause; spent < seconds; spent += pause) {
      if (there()) return true;
      pause = TapButton() ? 0.7 : Throw() ? 0.3 : 0.1;
      play.Play(pause);
    }
    return there();
  }
  bool Sees(std::string_view name) const {
    auto button = play.Find(name);
    auto works = button ? button->Get<Button>() : nullptr;
    if (!works || !works->interactable) return false;
    const Vec2 place = button->WorldArea().Center(), half = Engine::Get().ViewSize() * 0.5f;
    if (std::abs(place.x) > half.x || std::abs(place.y) > half.y) return false;
    auto hits = Input::RaycastAll(place);
    return !hits.empty() && hits.front().object->GetInParents<Button>() == works;
  }

 private:
  bool TapButton() {
    for (auto name : {"TapAnywhere", "NewsTap", "GDPR/Accept", "CCPA/Decline", "Title/Play",
                      "TabNotes/Continue", "TabDoor/Okay", "TabDoor/PlayBonus", "TabDoor/ResultButton",
                      "TabLevelInfoPlay/Play", "TabGameLevelInfoVictory/Continue"})
      if (Sees(name)) return play.Tap(name), true;
    return false;
  }

  // Only when all has come to rest: a brick thrown into the last blast would remain.
  bool Throw() {
    auto board = Ref<GameControl>(GameControl::Instance);
    if (!board || !board->AcceptsTap() || !board->Rests() || board->checkForMatches ||
        !board->Flights().empty())
      return false;
    const int column = board->lockedColumn >= 0 ? board->lockedColumn : player.ChooseColumn(*board);
    play.Tap(board->CellOnScreen(column, board->yI + 4));
    return true;
  }

  Driver& play;
  LevelPlayer player;
};

struct RoadTest : testing::Test {
  Driver play{[](Engine& engine) { StartGame(engine, {}); }, {.drawing = false, .seed = 3}};
  Newcomer player{play};
  MainManagerState& game = MainManager::state;

  // The map of somebody who has won so many levels.
  void ComeToTheMap(int won) {
    ASSERT_TRUE(player.PlaysUntil([this] { return player.Sees("Title/Play"); }, 60)) << play.Tree();
    game.worldLevelId = won;
    game.worldLevelNum = won + 1;
    ASSERT_TRUE(player.PlaysUntil(MapIsFree, 60)) << play.Tree();
  }
};

struct Progress {
  int level = MainManager::state.worldLevelNum, score = MainManager::state.score,
      stars = MainManager::state.stars;
  int coins = MainManager::coins(), lives = MainManager::state.lives;
  std::vector<int> starsOfLevels;
  Progress() {
    for (auto& each : DataManager::Instance()->levelList) starsOfLevels.push_back(each->status.stars);
  }
  bool operator==(const Progress&) const = default;
};
void PrintTo(const Progress& p, std::ostream* out) {
  *out << "level " << p.level << ", score " << p.score << ", " << p.stars << " stars, " << p.coins
       << " coins, " << p.lives << " lives, stars of levels";
  for (int stars : p.starsOfLevels) *out << " " << stars;
}

TEST_F(RoadTest, FiveLevelsByTapsAndTheNextDayAllIsAsItWas) {
  ASSERT_TRUE(player.PlaysUntil(OnTheMap, 60)) << play.Tree();
  for (int won = 1; won <= 5; won++) {
    ASSERT_TRUE(player.PlaysUntil([&] { return game.worldLevelNum > won && OnTheMap(); }, 300))
        << "level " << won << "\n"
        << play.Tree();
    EXPECT_GE(DataManager::Instance()->levelList.at(std::size_t(won - 1))->status.stars, 1)
        << "level " << won;
  }
  play.Play(4);
  const Progress before;
  EXPECT_EQ(before.level, 6);
  EXPECT_GT(before.score, 0);
  EXPECT_EQ(before.lives, MainManager::livesDefault()) << "a won level gives its life back";

  play.Restart(24 * 3600);
  ASSERT_TRUE(player.PlaysUntil(OnTheMap, 60)) << play.Tree();
  play.Play(2);
  EXPECT_EQ(Progress(), before);
}

TEST_F(RoadTest, ABonusLevelPaysItsCoinsAndOpensTheNextLand) {
  ComeToTheMap(14);
  play.Play(2);
  // As the board leaves it after the last level of a land.
  game.worldLevelId = 15, game.worldLevelNum = 16;
  PlayerPrefsManager::SetGameOnBonusLevelId(14);
  const int coins = MainManager::coins();
  play.Tap("Door");
  ASSERT_TRUE(player.PlaysUntil([] { return Scenes::ActiveName() == "Game"; }, 20)) << play.Tree();
  ASSERT_TRUE(player.PlaysUntil(MapIsFree, 200)) << play.Tree();
  EXPECT_GT(MainManager::coins(), coins);
  EXPECT_EQ(PlayerPrefsManager::state.gameOnBonusLevelId, 0);
  auto next = DataManager::Instance()->levelList.at(15)->mapLevel;
  ASSERT_TRUE(next) << "the next land is there";
  EXPECT_TRUE(next->levelHasBeenCompleted) << "its first level takes taps";
}

TEST_F(RoadTest, WhoRunsOutOfMovesBuysSomeOrLosesALife) {
  ComeToTheMap(7);
  const int coins = MainManager::coins(), lives = game.lives;
  play.Tap("Level8");
  ASSERT_TRUE(
      player.PlaysUntil([] { return GameControl::Instance && GameControl::Instance->AcceptsTap(); }, 30));
  EXPECT_EQ(game.lives, lives - 1) << "the board takes it";
  auto spendMoves = [&] {
    GamePotline::Instance->pot = 1;
    return player.PlaysUntil([this] { return player.Sees("TabGameLevelOutOfMoves/Buy"); }, 30);
  };
  ASSERT_TRUE(spendMoves()) << play.Tree();
  play.Play(1);
  play.Tap("TabGameLevelOutOfMoves/Buy");
  EXPECT_EQ(MainManager::coins(), coins - 10);
  EXPECT_EQ(GamePotline::Instance->pot, 5);
  play.Play(1);
  ASSERT_TRUE(spendMoves()) << play.Tree();
  play.Play(1);
  play.Back();
  ASSERT_TRUE(player.PlaysUntil(MapIsFree, 30)) << play.Tree();
  EXPECT_EQ(game.lives, lives - 1);
  EXPECT_EQ(game.worldLevelNum, 8);
}

TEST_F(RoadTest, TheGearLeadsOutOfALevelAndAnUntouchedOneCostsNoLife) {
  ComeToTheMap(7);
  const int lives = game.lives;
  play.Tap("Level8");
  ASSERT_TRUE(
      player.PlaysUntil([] { return GameControl::Instance && GameControl::Instance->AcceptsTap(); }, 30));
  play.Play(1);
  play.Tap("SettingsButton");
  play.Play(1);
  play.Tap("TabConfig/Quit");
  play.Play(1);
  ASSERT_TRUE(player.PlaysUntil(MapIsFree, 20)) << play.Tree();
  EXPECT_EQ(game.lives, lives);
}

}  // namespace
