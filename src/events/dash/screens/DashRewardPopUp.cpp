#include "events/dash/screens/DashRewardPopUp.h"

#include "economy/CardItem.h"
#include "engine/Tween.h"
#include "fx/FxFade.h"
#include "fx/FxLanguage.h"

static const Register<DashRewardPopUp> type;

static constexpr const char* Places[] = {"FIRST_PLACE", "SECOND_PLACE", "THIRD_PLACE",  "FOURTH_PLACE",
                                         "FIFTH_PLACE", "SIXTH_PLACE",  "SEVENTH_PLACE"};
static constexpr float CardsApart = 2.05f;

void DashRewardPopUp::Bind(Fields& f) {
  UIPopupWindow::Bind(f);
  f("rewardImages", rewardImages)("prizeColors", prizeColors)("placeTx", placeTx);
  f("cardTemplate", cardTemplate)("cardParent", cardParent);
}

void DashRewardPopUp::Init(const DashRewardPopUpArgs& args, Callback<const DashRewardPopUpArgs&> callback) {
  if (IsOpen()) return;
  const auto prize = std::size_t(args.prizeIndex);
  if (prize < prizeColors.size()) dimmer->SetColor(prizeColors[prize]);
  Open();
  for (std::size_t i = 0; i < rewardImages.size(); i++) rewardImages[i]->SetActive(i == prize);
  placeTx->SetTagText(Places[std::clamp(args.positionIndex, 0, int(std::size(Places)) - 1)]);
  const auto goods = args.Goods();
  if (goods.empty()) return;
  const auto cards = CardItem::CardsOf(goods);
  float offset = -(float(cards.size()) - 1) / 2;
  for (const RewardCard& card : cards) {
    const auto object = Instantiate(cardTemplate, cardParent);
    object->Get<CardItem>()->Set(card);
    object->scale = {0, 0};
    Tween(object).Move({offset++ * CardsApart, 0}, 0.4f).With().Scale({1, 1}, 0.4f, Ease::OUT_BACK);
  }
  callback(args);
}

void DashRewardPopUp::Close() {
  for (auto& card : cardParent->Children()) Destroy(card);
  UIPopupWindow::Close();
}

void DashRewardPopUp::OnUpdate() {
  if (IsOpen()) Owner()->SetLast();
}
