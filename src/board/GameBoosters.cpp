#include "board/GameBoosters.h"

#include "board/GameControl.h"
#include "board/WildBrickConfig.h"
#include "data/GameState.h"
#include "data/PlokConfigurations.h"
#include "economy/Spending.h"
#include "fx/Sounds.h"
#include "shell/MainManager.h"

static const Register<BrickBoosterAnimationTrigger> triggerType;

void GameBoosters::UseBooster(BoosterType type, const Callback<>& animateBooster, bool isFree) {
  auto& board = *GameControl::Instance;
  int place = GamePotline::Instance->GetSetFirstNextListIdNotBlaster(type, false);
  bool hasPlace = type == BoosterType::UNDO || (place >= 0 && place <= 2);
  bool buys = !isFree && MainManager::GetBooster(type) < 1;
  if (!hasPlace || (buys && !IsSinglePurchaseItem(type))) {
    if (Sounds::Instance) Sounds::Instance->Play_Next_No();
    return;
  }
  if (buys) PurchaseOneBooster(type);
  if (isFree || buys)
    board.SetBoosterUsed(type);
  else
    MainManager::SetBooster(type, -1);  // which also counts the use
  animateBooster();
  if (type == BoosterType::UNDO) board.StartUndo();
}

bool GameBoosters::IsSinglePurchaseItem(BoosterType type) {
  return type == BoosterType::WILD_BRICK || MainManager::configurations().FeatureFlags()->singlePurchaseBoosters;
}

int GameBoosters::GetSingleBoosterCost(BoosterType type) {
  using Prices = SoftCurrencies;
  const Prices& prices = *MainManager::configurations().SoftCurrencies();
  std::optional<SoftCurrencyItem> item;
  switch (type) {
    case BoosterType::UNDO: item = prices.GetItem(Prices::Undo); break;
    case BoosterType::ROW_BLASTER: item = prices.GetItem(Prices::Row); break;
    case BoosterType::COL_BLASTER: item = prices.GetItem(Prices::Col); break;
    case BoosterType::STAR_BLASTER: item = prices.GetItem(Prices::Star); break;
    case BoosterType::RAINBOW_ROW_BLASTER: item = prices.GetItem({Prices::RainbowRow, Prices::Row}); break;
    case BoosterType::RAINBOW_COL_BLASTER: item = prices.GetItem({Prices::RainbowCol, Prices::Col}); break;
    case BoosterType::RAINBOW_STAR_BLASTER: item = prices.GetItem({Prices::RainbowStar, Prices::Star}); break;
    case BoosterType::WILD_BRICK: {
      auto& game = mainState;
      return _wildBrickCost->GetCost(game.currentLevel ? game.currentLevel->num : game.worldLevelNum);
    }
    default: LogError("Game Booster Button Controller: single brick cost type {} not found", int(type));
  }
  return item ? item->cost : _defaultBoosterCost;
}

void GameBoosters::PurchaseOneBooster(BoosterType type) {
  MainManager::SetCoinsSpent(GetSingleBoosterCost(type), GetBuyType(type), 1, TabPath::GAME_BOOSTER,
                             mainState.PlayingInTornament);
}

BuyType GameBoosters::GetBuyType(BoosterType type) {
  static constexpr BuyType kinds[] = {BuyType::NONE,
                                      BuyType::UNDO,
                                      BuyType::ROW_BLASTER,
                                      BuyType::COLUMN_BLASTER,
                                      BuyType::STAR_BLASTER,
                                      BuyType::RAINBOW_ROW_BLASTER,
                                      BuyType::RAINBOW_COLUMN_BLASTER,
                                      BuyType::RAINBOW_STAR_BLASTER,
                                      BuyType::WILD_BRICK};
  if (int(type) >= 0 && int(type) < int(std::size(kinds))) return kinds[int(type)];
  LogError("Game Booster Button Controller: booster type {} not found", int(type));
  return BuyType::NONE;
}

// ---- Flights

void BoosterAnimations::PlayWildBrick(Ref<SceneObject> from, bool isBoosterButton) {
  if (Sounds::Instance)
    isBoosterButton ? Sounds::Instance->Play_Game_Wild_Brick_Button() : Sounds::Instance->Play_Game_Jar_Open();
  auto colours = GamePotline::Instance->GetValidBrickColours();
  GameControl::Instance->OpenJar({colours.empty() ? 1 : colours.front()}, BoosterType::WILD_BRICK,
                                 from->WorldPosition());
}

void BoosterAnimations::PlayBoosterComet(Ref<SceneObject> from, BoosterType type) {
  GameControl::Instance->PlayBoosterComet(type, from->WorldPosition());
}

void BrickBoosterAnimationTrigger::Bind(Fields& f) {
  using T = BrickBoosterAnimationTrigger;
  f("startingPoint", startingPoint)("TriggerAnimation", &T::TriggerAnimation)("CreateBooster", &T::CreateBooster);
}

void BrickBoosterAnimationTrigger::TriggerAnimation(MatchStreakBonusTypes type) {
  switch (type) {
    case MatchStreakBonusTypes::wildBrick: return CreateBooster(BoosterType::WILD_BRICK);
    case MatchStreakBonusTypes::columnBlaster: return CreateBooster(BoosterType::COL_BLASTER);
    case MatchStreakBonusTypes::rowBlaster: return CreateBooster(BoosterType::ROW_BLASTER);
    case MatchStreakBonusTypes::starBlaster: return CreateBooster(BoosterType::STAR_BLASTER);
    default: break;
  }
}

void BrickBoosterAnimationTrigger::CreateBooster(BoosterType type) {
  GameControl::Instance->PlayBoosterComet(type, (startingPoint ? startingPoint : Owner())->WorldPosition(),
                                          BoosterSpawnType::WILD_BAR);
}
