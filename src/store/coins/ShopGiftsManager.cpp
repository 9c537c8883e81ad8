#include "store/coins/ShopGiftsManager.h"

#include <cstdio>

#include "data/PlayerPrefsManager.h"
#include "data/PlokConfigurations.h"
#include "data/Wallet.h"
#include "data/records/FeatureFlags.h"
#include "data/records/ShopRewardJson.h"
#include "economy/IRewardController.h"
#include "framework/CoroutineExecutor.h"
#include "shell/MainManager.h"

namespace {

void NoteClaimedNow() {
  const DateTime now = Calendar::Utc();
  PlayerPrefsManager::state.timeLastFreeGiftClaimed = fmt::format(
      "{}-{:02}-{:02} {:02}:{:02}:{:02}", now.year, now.month, now.day, now.hour, now.minute, now.second);
  PlayerPrefsManager::SetTimeLastFreeGiftClaimed();
}

// In milliseconds since 1970. None: never.
std::optional<std::int64_t> LastClaim() {
  PlayerPrefsManager::GetTimeLastFreeGiftClaimed();
  DateTime time;
  if (std::sscanf(PlayerPrefsManager::state.timeLastFreeGiftClaimed.c_str(), "%4d-%2d-%2d %2d:%2d:%2d",
                  &time.year, &time.month, &time.day, &time.hour, &time.minute, &time.second) != 6)
    return std::nullopt;
  return Calendar::ToUtcMilliseconds(time, false);
}

}  // namespace

void ShopGiftsManager::Init() { LazySLV<ICoroutineExecutor>()->Run(Tick()); }

Routine ShopGiftsManager::Tick() {
  for (;;) {
    co_await Seconds(0.5f);
    if (IsShopGiftsFeatureActive()) OnUpdateState();
  }
}

bool ShopGiftsManager::IsShopGiftsFeatureActive() const {
  return MainManager::configurations().FeatureFlags()->shopRewards;
}

std::vector<ShopRewardJson::FreeGift> ShopGiftsManager::GetRewards() const {
  if (!IsShopGiftsFeatureActive()) return {};
  auto gifts = MainManager::configurations().ShopReward()->Rewards;
  std::erase_if(gifts, [](auto& gift) { return !Wallet::Find(Sku(gift.skuId)) || gift.skuData.amount < 1; });
  return gifts;
}

double ShopGiftsManager::SecondsUntilGiftCanBeClaimed() const {
  const auto last = LastClaim();
  if (!last) return 0;
  const std::int64_t passed = Calendar::UtcMilliseconds() - *last;
  if (passed < 0) NoteClaimedNow();  // a clock that was ahead once must not lock the gift away
  const double interval = double(MainManager::configurations().ShopReward()->RewardIntervalMinutes) * 60;
  return interval - double(std::max<std::int64_t>(passed, 0)) / 1000;
}

bool ShopGiftsManager::CanGiftBeClaimed() const {
  return !GetRewards().empty() && SecondsUntilGiftCanBeClaimed() <= 0;
}

void ShopGiftsManager::TryClaimGift(Callback<> onComplete) {
  if (!CanGiftBeClaimed()) return;
  Wallet::Together([this] {
    NoteClaimedNow();
    LazySLV<IRewardController>()->GivePrize(StoreGiftDataWrapper{GetRewards()});
  });
  onComplete();
}
