#include "board/boosters/GameBoosters.h"

#include "board/GameControl.h"
#include "board/IWildBrickConfig.h"
#include "data/LevelStake.h"
#include "data/PlokConfigurations.h"
#include "data/Wallet.h"
#include "data/records/FeatureFlags.h"
#include "data/records/SoftCurrencies.h"
#include "data/state/LevelState.h"
#include "data/state/ProgressState.h"
#include "fx/Sounds.h"
#include "shell/MainManager.h"

void GameBoosters::UseBooster(BoosterType type, const Callback<>& animateBooster, bool isFree) {
  auto& board = *GameControl::Instance;
  int place = GamePotline::Instance->GetSetFirstNextListIdNotBlaster(type, false);
  bool hasPlace = type == BoosterType::UNDO || (place >= 0 && place <= 2);
  if (!hasPlace || (!isFree && !PayFor(type))) {
    if (Sounds::Instance) Sounds::Instance->Play_Next_No();
    return;
  }
  board.SetBoosterUsed(type);
  animateBooster();
  if (type == BoosterType::UNDO) board.StartUndo();
}

bool GameBoosters::IsSinglePurchaseItem(BoosterType type) {
  return type == BoosterType::WILD_BRICK ||
         MainManager::configurations().FeatureFlags()->singlePurchaseBoosters;
}

int GameBoosters::GetSingleBoosterCost(BoosterType type) {
  if (type == BoosterType::WILD_BRICK)
    return _wildBrickCost->GetCost(levelState.currentLevel ? levelState.currentLevel->num
                                                           : progressState.worldLevelNum);
  const Ware* ware = Wallet::Find(type);
  if (!ware) {
    LogError("Game Booster Button Controller: single brick cost type {} not found", int(type));
    return _defaultBoosterCost;
  }
  // A rainbow form without a price costs what its plain form does.
  auto item = MainManager::configurations().SoftCurrencies()->GetItem(
      {ware->priceKey, Wallet::Find(ware->sku)->priceKey});
  return item ? item->cost : _defaultBoosterCost;
}

// With one in stock, else with coins.
bool GameBoosters::PayFor(BoosterType type) {
  bool paid = MainManager::GetBooster(type) > 0;
  Wallet::Together([&] {
    if (paid)
      MainManager::SetBooster(type, -1);
    else
      paid = IsSinglePurchaseItem(type) && PurchaseOneBooster(type);
    if (paid && type != BoosterType::UNDO) LevelStake::Add(type);  // an undo serves at once
  });
  return paid;
}

bool GameBoosters::PurchaseOneBooster(BoosterType type) {
  return Wallet::Pay(GetSingleBoosterCost(type), GetBuyType(type), 1, TabPath::GAME_BOOSTER);
}

BuyType GameBoosters::GetBuyType(BoosterType type) {
  if (const Ware* ware = Wallet::Find(type)) return ware->buyType;
  LogError("Game Booster Button Controller: booster type {} not found", int(type));
  return BuyType::NONE;
}

// ---- Flights

void BoosterAnimations::PlayWildBrick(Ref<SceneObject> from, bool isBoosterButton) {
  if (Sounds::Instance)
    isBoosterButton ? Sounds::Instance->Play_Game_Wild_Brick_Button()
                    : Sounds::Instance->Play_Game_Jar_Open();
  GameControl::Instance->BringWildBrick(from->WorldPosition());
}

void BoosterAnimations::PlayBoosterComet(Ref<SceneObject> from, BoosterType type) {
  GameControl::Instance->PlayBoosterComet(type, from->WorldPosition());
}
