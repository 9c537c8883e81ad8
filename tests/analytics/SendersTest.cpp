// Roads through the whole game, by taps, and the events that each step leaves at the server: their order, and the
// names, order, types and values of their fields.
#include "Recorded.h"
#include "analytics/Arrived.h"
#include "analytics/DeltaDNAManager.h"
#include "data/DataManager.h"
#include "framework/HybridDebug.h"
#include "level/GameBonusTimerAndCoins.h"
#include "level/TabDoor.h"
#include "store/Shopper.h"

namespace {

// The names of the fields in their order, each with its type unless that is a whole number:
// "#" a fraction, "?" a flag, "$" a text, "{" an object, "[" an array, "-" null.
std::string Shape(const JsonValue& event) {
  constexpr const char* marks[] = {"-", "?", "", "#", "$", "[", "{"};
  std::string shape;
  for (auto& [name, value] : event.Members()) shape += name + marks[int(value.Type())] + " ";
  return shape;
}

const std::string Common =
    "clientVersion$ progressLevelsCompleted resourceBalanceCoins resourceBalancePowerUpUndo "
    "resourceBalancePowerUpExplode resourceBalancePowerUpHorizontal resourceBalancePowerUpVertical "
    "firstSession? ";
const std::string Started =
    Common +
    "isTutorial? missionID$ missionName$ missionLevelID missionStartPowerUpExplodeUsed? "
    "missionStartPowerUpHorizontalUsed? missionStartPowerUpVerticalUsed? missionStartStars "
    "missionStartTimestamp$ "
    "missionStartMoves missionBlocks missionLevelSeed$ missionLevelDF playingPlokiDash? ";
const std::string Ended =
    Started +
    "missionPoints missionLimitPoint1 missionLimitPoint2 missionLimitPoint3 missionPowerUpsUndoUsed "
    "missionPowerUpsVerticalUsed missionPowerUpsHorizontalUsed missionPowerUpsExplodeUsed "
    "missionPowerUpsRainbowVerticalUsed missionPowerUpsRainbowHorizontalUsed "
    "missionPowerUpsRainbowExplodeUsed "
    "missionPowerUpsWildBrickUsed missionMatchStreaksAchieved missionMatchStreakRewardCoins "
    "missionMatchStreakRewardLives missionMatchStreakRewardUndos missionMatchStreakRewardColumnBlasters "
    "missionMatchStreakRewardRowBlasters missionMatchStreakRewardStarBlasters "
    "missionMatchStreakRewardWildBricks "
    "missionDuration# missionContinuesUsed missionSpareMoves missionTotalMoves missionMovesToComplete "
    "missionLives ";
const std::string Lost = Ended + "missionLoseCondition$ missionCompletionPercent# missionRemainingBlocks ";
const std::string Transaction = Common + "transactionType$ transactionName$ playingPlokiDash? ";

// By the event's name, and a transaction's type. All of them end with "eventName" and "ts".
const std::map<std::string, std::string> Shapes = {
    {"start_game", ""},
    {"finish_tutorial", ""},
    {"d2Retention", ""},
    {"gameLoaded", "gameLoadTime# "},
    {"ccpa", "ccpaState$ "},
    {"configuration", Common + "zkvSegmentIds$ "},
    {"missionStarted", Started},
    {"missionCompleted", Ended + "missionStars missionStarsAdded "},
    {"missionFailed", Lost},
    {"useContinue", Lost + "continueAdvice? "},
    {"useCombine", "clientVersion$ firstSession? missionID$ missionName$ missionLevelID combineAdvice? "},
    {"transactionREWARD", Transaction + "productsReceived{ productsSpent{ "},
    {"transactionCOIN", Transaction + "tabPath$ productsReceived{ productsSpent{ "},
    {"doorOffer", Common + "eventcoins totalcoins "},
    {"customADWin", Common + "missionID$ missionName$ customADType$ customADName$ "},
    {"socialAction", Common + "connectedUserID$ socialPlatform$ socialAction$ socialShareName$ "},
    {"plokiDashTournament",
     Common + "plokiDashTournamentId$ plokiDashTournamentPlayerId$ plokiDashTournamentStatus$ "},
    {"shopOpen", Common + "shopOpenSource$ "},
    {"calendarDay",
     Common + "awarded_UNDO awarded_ROW_BLASTER awarded_STAR_BLASTER awarded_COLUMN_BLASTER "
              "awarded_WILD_BRICK awarded_LIFETIME awarded_LIFE awarded_COIN lost_UNDO lost_ROW_BLASTER "
              "lost_STAR_BLASTER lost_COLUMN_BLASTER lost_WILD_BRICK lost_LIFETIME lost_LIFE lost_COIN "
              "rewardDay adAvailable? adWatched? hiddenReward? "},
    {"calendarMissedDay", Common + "rewardDay numberOfMissedDays catchUpsUsed missedDayPurchased? "},
    {"appsFlyerAttribution",
     "acquisitionChannel$ afAttrAdgroupID$ afAttrAdgroupName$ afAttrAdID$ afAttrAdsetID$ afAttrAdsetName$ "
     "afAttrAgency$ afAttrCampaign$ afAttrCampaignID$ afAttrClickID$ afAttrCostCurrency$ afAttrCostModel$ "
     "afAttrIsFacebook? afAttrMediaSource$ afAttrMessage$ afAttrSiteID$ afAttrStatus$ afAttrSub1$ "
     "afAttrSub2$ "
     "afAttrSub3$ afAttrSub4$ afAttrSub5$ "},
    {"in_app_open", "in_app_id$ message_trigger$ "},
    {"in_app_popup_button", "in_app_id$ button$ "},
    {"in_app_popup_reward", "in_app_id$ r_type_0$ r_amount_0$ r_type_1$ r_amount_1$ "},
};

struct Senders : Shopper {
  void Dump(const char* step) {
    auto all = Arrived(*game);
    fmt::print("== {}\n", step);
    for (; seen < all.size(); seen++) { auto e = all[seen]; for (auto k : {"clientVersion","ts","history","rawStackTrace","resourceBalancePowerUpUndo","resourceBalancePowerUpExplode","resourceBalancePowerUpHorizontal","resourceBalancePowerUpVertical"}) e.Remove(k); auto t = e.Write(); std::erase(t,'"'); fmt::print("{} {}\n", e["eventName"].Text(), t.substr(0,1300)); }
    for (auto& e : std::exchange(recorded->events, {})) if (int(e.outlet) > 2) fmt::print("  engine {} {}\n", e.name, e.parameters.Write());
  }
  std::size_t seen = 0;
  std::optional<Recorded> recorded;
  void TearDown() override { recorded.reset(); }
};

TEST_F(Senders, New) {
  game.emplace(OnlineGame::Setup{.consents = false, .engine = {.drawing = false, .seed = 3}});
  recorded.emplace();
  ASSERT_TRUE(game->player.PlaysUntil([] { return mainState.worldLevelNum > 1 && Scenes::ActiveName() == "Map"; }, 1500));
  Dump("one");
  ASSERT_TRUE(game->player.PlaysUntil([] { return mainState.worldLevelNum > 6 && Scenes::ActiveName() == "Map"; }, 1500));
  for (auto& e : Arrived(*game)) fmt::print("{}:{}{} ", e["eventName"].Text(), e["missionName"].Text(), e["transactionName"].Text());
}

TEST_F(Senders, Later) {
  game.emplace(OnlineGame::Setup{.level = 19, .coins = 0, .engine = {.drawing = false, .utcMilliseconds = TestServer::Start + 4 * server::Day}, .dailyGift = true});
  recorded.emplace();
  ToMap();
  Dump("start");
  Tap("ClaimPop/Claim");
  Tap("UIRewardPopUp/Claim");
  Dump("calendar");
  DismissWindows();
  OpenStore();
  Buy("130");
  Dump("purchase");
  DismissWindows();
  LoseAllLives();
  Tap("Hud/Lives/Tap");
  Tap("TabLivesStore/Watch");
  Tap("Film/Close");
  Tap("TabLivesStore/Watch");
  EXPECT_TRUE(Play().Until([] { return mainState.lives == 1; }, 12));
  Dump("video");
  RunOutOfMoves();
  Tap("TabGameLevelOutOfMoves/Buy");
  Play().Play(3);
  Dump("continue");
  Play().Back();
  Tap("TabGameLevelQuit/Yes");
  Play().Play(4);
  Dump("quit");
  recorded.reset();
  game->Restart(OnlineGame::Day);
  recorded.emplace();
  ToMap();
  Dump("next day");
  Tap("ClaimPop/Claim");
  Tap("UIRewardPopUp/Claim");
  Tap("InApp/Ok");
  Dump("gift");
  recorded.reset();
  game->Restart(2 * OnlineGame::Day);
  recorded.emplace();
  ToMap();
  Tap("MissedDays/Buy");
  Dump("missed");
}

}  // namespace
