// Coins, boosters and the hat trick. Features give and pay through data/Wallet.h, which comes here.
#include <algorithm>

#include "analytics/DeltaDNAManager.h"
#include "board/GameControl.h"
#include "data/PlayerPrefsManager.h"
#include "data/PlokConfigurations.h"
#include "data/PlokPlayerProgress.h"
#include "data/Wallet.h"
#include "data/state/HatTrickState.h"
#include "data/state/ProgressState.h"
#include "economy/Goods.h"
#include "economy/Spending.h"
#include "messages/Boosters.h"
#include "messages/Coins.h"
#include "shell/MainManager.h"

namespace {
template <class Message>
void Send(const Message& message) {
  if (auto* hub = MainManager::Instance->_inGameMessageBus.Value()) hub->SendMessage(message);
}
}  // namespace

int& MainManager::coins() { return userProgress().Inventory()->coins; }
int& MainManager::undo() { return userProgress().Inventory()->undo; }
int& MainManager::row() { return userProgress().Inventory()->row; }
int& MainManager::star() { return userProgress().Inventory()->star; }
int& MainManager::col() { return userProgress().Inventory()->col; }
int& MainManager::wildBricks() { return userProgress().Inventory()->wildBricks; }
int& MainManager::piggyBankBalance() { return userProgress().Inventory()->piggyBankBalance; }

// ---- Coins

void MainManager::SetCoins(int incdec, bool pumpIt, bool timeOut, bool sendUpdateCoins) {
  coins() = int(std::clamp<std::int64_t>(std::int64_t(coins()) + incdec, 0, INT32_MAX));
  userProgress().SaveInventory();
  if (Instance && sendUpdateCoins) Send(UpdateCoinsBalanceMessage(*Instance, pumpIt, timeOut));
}

void MainManager::SetCoinsSpent(int coinsSpent, BuyType item, int amount, TabPath tabPath,
                                bool playingInTournament) {
  const int cost = std::abs(coinsSpent);
  SetCoins(-cost, false, true, true);
  DeltaDNAManager::EventTransactionSpentCoins(item, amount, cost, tabPath, playingInTournament);
}

void MainManager::SetCoinsGain(int coinsGain, const std::string& rewardTransactionName) {
  Wallet::Grant(Sku::Coins, std::abs(coinsGain), rewardTransactionName);
}

void MainManager::SetPiggyBankBalance(int amount) {
  piggyBankBalance() = amount;
  userProgress().SaveInventory();
}

// ---- Boosters

namespace {
// The rainbow forms share the count of their plain form. Null: no such booster.
int* CountOf(BoosterType type) {
  const Ware* ware = Wallet::Find(type);
  return ware ? &(*MainManager::userProgress().Inventory().*ware->stock) : nullptr;
}

bool Unlock(int& count, bool reached) {
  if (!reached || count >= 0) return false;
  count = 0;
  return true;
}
}  // namespace

int MainManager::GetBooster(BoosterType type) {
  if (type == BoosterType::WILD_BRICK) WildBrickCheck();
  const int* count = CountOf(type);
  return count ? *count : 0;
}

// What is granted also unlocks. What isn't there can't be spent: a count below 0 would read as locked.
void MainManager::SetBooster(BoosterType type, int inc) {
  int* count = CountOf(type);
  if (!count || inc == 0) return;
  const int next = std::max(0, *count) + inc;
  if (next < 0) return;
  *count = next;
  SendUpdateBoosterButtonMessage(type, inc < 0);
  if (inc < 0 && GameControl::Instance) GameControl::Instance->SetBoosterUsed(type);
  userProgress().SaveInventory();
}

void MainManager::WildBrickCheck() {
  if (Unlock(wildBricks(), progressState.worldLevelNum >= progressState.wildBrickTutorialLevel))
    SendUpdateBoosterButtonMessage(BoosterType::WILD_BRICK, false);
}

void MainManager::SendUpdateBoosterButtonMessage(BoosterType type, bool shouldPulse) {
  if (Instance) Send(UpdateBoosterButtonMessage(*Instance, type, shouldPulse));
}

void MainManager::CheckScoreToUnlockBoosters() {
  const int divisor = scoreChestDivisor();
  const int chests = divisor > 0 ? progressState.score / divisor : 0;
  bool unlocked = Unlock(undo(), progressState.worldLevelId > 5);
  unlocked |= Unlock(row(), chests > 0);
  unlocked |= Unlock(star(), chests > 1);
  unlocked |= Unlock(col(), chests > 2);
  unlocked |= Unlock(wildBricks(), progressState.worldLevelId >= progressState.wildBrickTutorialLevel);
  if (unlocked) userProgress().SaveInventory();
}

// ---- Hat trick

bool MainManager::HatTrickEnableByConfig() {
  if (progressState.worldLevelNum < configurations().StarTournament()->minLevel) return false;
  return hatTrickState.hatTrickEnabledSegments == SEGMENTS_NUMBER ||
         PlayerPrefsManager::state.segment < hatTrickState.hatTrickEnabledSegments;
}

bool MainManager::IsHatTrickEnabled() {
  if (!configurations().FeatureFlags()->hatTrick) return false;
  if (HatTrickEnableByConfig()) return true;
  hatTrickState.hatTrickItems = 0;
  PlayerPrefsManager::SetHatTrickItems(true);
  return false;
}

void MainManager::ResetHatTrick() { hatTrickState.hatTrickItems = 0; }

void MainManager::IncreaseHatTrick() {
  hatTrickState.hatTrickItems = std::clamp(hatTrickState.hatTrickItems + 1, 0, 3);
}
