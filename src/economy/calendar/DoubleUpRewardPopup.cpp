#include "economy/calendar/DoubleUpRewardPopup.h"

#include "analytics/DeltaDNAManager.h"
#include "data/Goods.h"
#include "engine/Graphic.h"
#include "fx/GoodsIcons.h"
#include "fx/Sounds.h"
#include "messages/Calendar.h"

static const Register<DoubleUpRewardPopup> type;

DoubleUpRewardPopup::DoubleUpRewardPopup() : VideoOfferWindow(VideoAdName::DoubleUpReward) {}

void DoubleUpRewardPopup::Bind(Fields& f) {
  VideoOfferWindow::Bind(f);
  f("DoublePrizeContainer", DoublePrizeContainer)("AddPrizeContainer", AddPrizeContainer);
  f("doublePrizeImage", doublePrizeImage)("addPrizeOneImage", addPrizeOneImage);
  f("addPrizeTwoImage", addPrizeTwoImage);
}

void DoubleUpRewardPopup::OnEnable() {
  hub->Subscribe<OpenDoubleRewardPopupMessage>(*this, &DoubleUpRewardPopup::Open);
}
void DoubleUpRewardPopup::OnDisable() { hub->UnsubscribeAll(*this); }

void DoubleUpRewardPopup::Open(const OpenDoubleRewardPopupMessage& message) {
  auto icons = ServiceLocator::Resolve<IGetSpriteBySkuId>();
  const bool single = message.rewardTwoSkuId == Sku::None;
  DoublePrizeContainer->SetActive(single);
  AddPrizeContainer->SetActive(!single);
  doublePrizeImage->sprite = addPrizeOneImage->sprite =
      icons->GetRewardSprite(int(message.rewardOneSkuId), true);
  if (!single) addPrizeTwoImage->sprite = icons->GetRewardSprite(int(message.rewardTwoSkuId), true);
  Offer();
}

void DoubleUpRewardPopup::OnAnswer(bool watched) {
  if (watched && Sounds::Instance) Sounds::Instance->Play_Double_Reward();
  hub->SendMessage(DoubleUpRewardPopupClosedMessage(*this, watched));
}
