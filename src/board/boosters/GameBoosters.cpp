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

static constexpr int PriceOfUnlisted = 20, PriceOfUnknown = 30;

static void Refuse() {
  if (Sounds::Instance) Sounds::Instance->Play_Next_No();
}

void GameBoosters::UseBooster(BoosterType type, const Callback<>& animateBooster, const BoosterOffer& shown) {
  HasPlace(type) && PayFor(type, shown) ? Use(type, animateBooster) : Refuse();
}

void GameBoosters::UseFreeBooster(BoosterType type, const Callback<>& animateBooster) {
  HasPlace(type) ? Use(type, animateBooster) : Refuse();
}

bool GameBoosters::HasPlace(BoosterType type) {
  const int place = GamePotline::Instance->GetSetFirstNextListIdNotBlaster(type, false);
  return type == BoosterType::UNDO || (place >= 0 && place <= 2);
}

void GameBoosters::Use(BoosterType type, const Callback<>& animateBooster) {
  auto& board = *GameControl::Instance;
  board.SetBoosterUsed(type);
  animateBooster();
  if (type == BoosterType::UNDO) board.StartUndo();
}

// ---- Prices

BoosterOffer GameBoosters::Offer(BoosterType type) {
  const bool singly =
      type == BoosterType::WILD_BRICK || MainManager::configurations().FeatureFlags()->singlePurchaseBoosters;
  return {MainManager::GetBooster(type), singly ? std::optional(GetSingleBoosterCost(type)) : std::nullopt};
}

int GameBoosters::GetSingleBoosterCost(BoosterType type) {
  if (type == BoosterType::WILD_BRICK)
    return _wildBrickCost->GetCost(levelState.currentLevel ? levelState.currentLevel->num
                                                           : progressState.worldLevelNum);
  const Ware* ware = Wallet::Find(type);
  if (!ware) {
    LogError("Game Booster Button Controller: single brick cost type {} not found", int(type));
    return PriceOfUnknown;
  }
  // A rainbow form without a price costs what its plain form does.
  auto item = MainManager::configurations().SoftCurrencies()->GetItem(
      {ware->priceKey, Wallet::Find(ware->sku)->priceKey});
  return item ? item->cost : PriceOfUnlisted;
}

// With one in stock; with coins only who has seen a price.
bool GameBoosters::PayFor(BoosterType type, const BoosterOffer& shown) {
  bool paid = MainManager::GetBooster(type) > 0;
  Wallet::Together([&] {
    if (paid)
      MainManager::SetBooster(type, -1);
    else
      paid = shown.stock < 1 && shown.price &&
             Wallet::Pay(*shown.price, GetBuyType(type), 1, TabPath::GAME_BOOSTER);
    if (paid && type != BoosterType::UNDO) LevelStake::Add(type);  // an undo serves at once
  });
  return paid;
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
