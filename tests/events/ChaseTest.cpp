// The chase on the map, with the server's calendar.
#include "data/Level.h"
#include "engine/Time.h"
#include "events/SeasonGame.h"
#include "events/chase/ChaseEventManager.h"
#include "map/MapLevel.h"
#include "shell/MainManager.h"

namespace {

constexpr const char *MapButton = "Chase/Plate", *Continue = "ChaseEventPopUp/Continue",
                     *Claim = "UIRewardPopUp/Claim";

class ChaseTest : public SeasonGame {
 protected:
  static ChaseEventManager& Chase() { return *ServiceLocator::Resolve<ChaseEventManager>(); }
  static ChaseEventData& Settings() { return MainManager::configurations().ChaseEvent()->events.front(); }
  static ChaseEventsStoredData& Stored() { return *MainManager::userProgress().ChaseEventsData(); }
  static int CoinsOwned() { return MainManager::userProgress().Inventory()->coins; }

  // As in "Bronze 22, Gold 27".
  static std::string Icons() {
    std::string icons;
    for (auto& level : DataManager::Instance()->levelList)
      if (level->mapLevel)
        for (auto& child : level->mapLevel->Owner()->Children())
          if (EnumFromName<ChasePrizeType>(child->name))
            icons += fmt::format("{}{} {}", icons.empty() ? "" : ", ", child->name, level->num);
    return icons;
  }
  void Visit() {
    Scenes::Load("Map");
    Play().Play(2);
  }
};

TEST_F(ChaseTest, MedalsAreShownWonOneAtATimeAndKept) {
  Start(20, true);
  Tap(Continue);
  EXPECT_EQ(Icons(), "Bronze 22, Silver 24, Gold 27");
  Chase().UpdateChaseEvent();
  Play().Frames(2);
  EXPECT_EQ(Icons(), "Bronze 22, Silver 24, Gold 27");

  ComeTo(22);
  Visit();
  EXPECT_EQ(CoinsOwned(), Coins) << "the medal's level is reached, not won";
  EXPECT_FALSE(Comes(Continue, 2)) << "by itself only once a run";

  ComeTo(25);
  Visit();
  EXPECT_EQ(CoinsOwned(), Coins + 10);
  Tap(Claim);
  EXPECT_EQ(Icons(), "Silver 24, Gold 27");
  Tap(MapButton);
  ASSERT_TRUE(Comes(Continue));
  EXPECT_TRUE(Play().Shows("BronzeCard/Won") && !Play().Shows("SilverCard/Won"));
  Play().Back();
  EXPECT_TRUE(Comes(MapButton));

  Restart();
  EXPECT_EQ(CoinsOwned(), Coins + 10 + 15);
  ComeTo(28);
  Restart();
  Tap(Claim);
  EXPECT_FALSE(Comes(Continue, 3) || Comes(MapButton, 1)) << "gold ends it";
  Restart();
  EXPECT_EQ(CoinsOwned(), Coins + 10 + 15 + 30);
  EXPECT_EQ(Icons(), "");
}

TEST_F(ChaseTest, AtItsEndWindowButtonAndMedalsGo) {
  Start(20, true);
  ASSERT_TRUE(Comes(Continue));
  game->Skip(OnlineGame::Day);
  Play().Play(1);
  EXPECT_FALSE(game->player.Sees(Continue) || game->player.Sees(MapButton));
  EXPECT_EQ(Icons(), "");
  EXPECT_TRUE(DataManager::Instance()->levelList[21]->mapLevel->boxRt->ActiveSelf());
}

TEST_F(ChaseTest, Rules) {
  Start(20, true);
  const ChaseEventData shipped = Settings();
  const double now = double(Calendar::UtcMilliseconds()) / 1000;
  const struct {
    const char* what;
    std::function<void(ChaseEventData&)> change;
    std::vector<int> levels;
  } cases[] = {
      {"not begun", [&](auto& chase) { chase.start = now + 60; }, {}},
      {"over", [&](auto& chase) { chase.end = now - 60; }, {}},
      {"a level too early", [](auto& chase) { chase.config.minLevel = 21; }, {}},
      {"just far enough", [](auto& chase) { chase.config.minLevel = 20; }, {22, 24, 27}},
      {"no silver", [](auto& chase) { chase.config.placements[4].silver = -1; }, {22, 27}},
      {"none fits: as before", [](auto& chase) { chase.config.placements.clear(); }, {22, 27}},
      {"switched off", [](auto&) { MainManager::configurations().FeatureFlags()->chase = false; }, {}},
  };
  for (auto& c : cases) {
    Stored().Reset();
    c.change(Settings() = shipped);
    Chase().UpdateChaseEvent();
    std::vector<int> levels;
    for (auto& medal : Chase().Medals()) levels.push_back(medal.level);
    EXPECT_EQ(levels, c.levels) << c.what;
  }
}

TEST(ChaseMerge, ASideThatLaidOutNothingBringsNoMedal) {
  ChaseEventStoredData placed, unplaced;
  placed.playerLevel = 9;
  placed.rewardsPosition.emplace().Reset();
  placed.rewardsPosition->gold = 4;
  unplaced.Reset();
  EXPECT_EQ(placed.Merge(unplaced).rewardsPosition, placed.rewardsPosition);
  EXPECT_EQ(unplaced.Merge(placed).rewardsPosition, placed.rewardsPosition);
}

}  // namespace
