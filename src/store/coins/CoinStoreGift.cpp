#include "store/coins/CoinStoreGift.h"

#include "data/Wallet.h"
#include "framework/GeneralFunctions.h"
#include "fx/FxLanguage.h"
#include "fx/GoodsIcons.h"
#include "store/IShopGiftsManager.h"
#include "store/coins/CoinStore.h"

static const Register<CoinStoreGift> type;

void CoinStoreGift::Bind(Fields& f) {
  f("giftIconRoot", giftIconRoot)("giftMultiplierTx", giftMultiplierTx)("timerTx", timerTx);
  f("timerRoot", timerRoot)("buyButtonRoot", buyButtonRoot)("TryClaimGift", &CoinStoreGift::TryClaimGift);
}

void CoinStoreGift::OnUpdate() {
  if (shown.Follow(_shopGiftsManager->GetRewards())) SetGiftIcons();
}

// More gifts than places: the box keeps its secret.
void CoinStoreGift::SetGiftIcons() {
  auto gifts = *shown;
  if (gifts.size() > giftIconRoot.size()) gifts.clear();
  for (std::size_t i = 0; i < giftIconRoot.size(); i++) {
    giftIconRoot[i]->Owner()->Parent()->SetActive(i < gifts.size());
    if (i >= gifts.size()) continue;
    giftIconRoot[i]->sprite = LazySLV<IGetSpriteBySkuId>()->GetRewardSprite(gifts[i].skuId, false);
    giftMultiplierTx[i]->SetText(fmt::format("x{}", gifts[i].skuData.amount));
  }
}

void CoinStoreGift::UpdateUI() {
  constexpr double Longest = 1e9;  // a server may name any interval
  const bool due = _shopGiftsManager->CanGiftBeClaimed();
  timerRoot->SetActive(!due);
  buyButtonRoot->SetActive(due);
  const double left = std::clamp(_shopGiftsManager->SecondsUntilGiftCanBeClaimed(), 0.0, Longest);
  timerTx->SetText(GeneralFunctions::TimeStampToString(std::int64_t(left)));
}

void CoinStoreGift::TryClaimGift() {
  if (!CoinStore::Instance->TakesTaps()) return;
  StackableWindow::ClickSound();
  _shopGiftsManager->TryClaimGift({*this, &CoinStoreGift::UpdateUI});
}
