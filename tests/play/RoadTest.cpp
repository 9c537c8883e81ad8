// A stranger's first half hour, by taps only: from the first launch over the consents through the first five levels, and on
// the next day everything is as it was.
#include <gtest/gtest.h>

#include "board/GameControl.h"
#include "board/LevelPlayer.h"
#include "data/DataManager.h"
#include "data/PlayerPrefsManager.h"
#include "engine/Driver.h"
#include "engine/Input.h"
#include "engine/Widgets.h"
#include "game/Game.h"
#include "shell/MainManager.h"

namespace {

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
  int throws = 0;

 private:
  bool TapButton() {
    for (auto name : {"TapAnywhere", "NewsTap", "GDPR/Accept", "CCPA/Decline", "Title/Play", "TabNotes/Continue", "TabDoor/Okay",
                      "TabLevelInfoPlay/Play", "TabGameLevelInfoVictory/Continue", "MatchHelpOffer/Yes"}) {
      auto button = play.Find(name);
      if (!button || !Reachable(button)) continue;
      play.Tap(name);
      return true;
    }
    return false;
  }
  static bool Reachable(const Ref<SceneObject>& button) {
    auto hits = Input::RaycastAll(button->WorldArea().Center());
    auto works = button->Get<Button>();
    return works && works->interactable && !hits.empty() && hits.front().object->GetInParents<Button>() == works;
  }

  bool Throw() {
    auto board = Ref<GameControl>(GameControl::Instance);
    if (!board || !board->AcceptsTap() || !board->Rests() || board->checkForMatches || !board->Flights().empty()) return false;
    const int column = board->lockedColumn >= 0 ? board->lockedColumn : player.ChooseColumn(*board);
    play.Tap(board->CellOnScreen(column, board->yI + 4));
    throws++;
    return true;
  }

  Driver& play;
  LevelPlayer player;
};

struct Progress {
  int level = MainManager::state.worldLevelNum, score = MainManager::state.score, stars = MainManager::state.stars;
  int coins = MainManager::coins(), lives = MainManager::state.lives;
  std::vector<int> starsOfLevels;
  Progress() {
    for (auto& each : DataManager::Instance()->levelList) starsOfLevels.push_back(each->status.stars);
  }
  bool operator==(const Progress&) const = default;
};
void PrintTo(const Progress& p, std::ostream* out) {
  *out << "level " << p.level << ", score " << p.score << ", " << p.stars << " stars, " << p.coins << " coins, " << p.lives
       << " lives, stars of levels";
  for (int i = 0; i < 6; i++) *out << " " << p.starsOfLevels.at(std::size_t(i));
}

TEST(RoadTest, FiveLevelsByTapsAndTheNextDayAllIsAsItWas) {
  Driver play([](Engine& engine) { StartGame(engine, {}); }, {.drawing = false, .seed = 3});
  auto onTheMap = [] { return Scenes::ActiveName() == "Map"; };
  Newcomer player(play);
  ASSERT_TRUE(player.PlaysUntil(onTheMap, 60)) << play.Tree();
  for (int won = 1; won <= 5; won++) {
    ASSERT_TRUE(player.PlaysUntil([&] { return MainManager::state.worldLevelNum > won && onTheMap(); }, 240))
        << "level " << won << "\n" << play.Tree();
    EXPECT_GE(DataManager::Instance()->levelList.at(std::size_t(won - 1))->status.stars, 1) << "level " << won;
  }
  play.Play(4);
  const Progress before;
  EXPECT_EQ(before.level, 6);
  EXPECT_GT(before.score, 0);
  EXPECT_EQ(before.lives, MainManager::livesDefault()) << "a won level gives its life back";

  play.Restart(24 * 3600);
  ASSERT_TRUE(player.PlaysUntil(onTheMap, 60)) << play.Tree();
  play.Play(2);
  EXPECT_EQ(Progress(), before);
}

}  // namespace
