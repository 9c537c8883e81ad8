#include "economy/rewards/UIRewardPopUp.h"

#include "data/DataManager.h"
#include "engine/Animator.h"
#include "fx/FxLanguage.h"
#include "fx/Sounds.h"
#include "fx/WindowFx.h"
#include "messages/Rewards.h"
#include "shell/IQueueManager.h"

static const Register<UIRewardPopUp> type;

static constexpr std::size_t CardsInRow = 3;

void EventRewardsType::Bind(Fields& f) {
  f("PopUpType", PopUpType)("RewardParent", RewardParent)("Rewards", Rewards);
}

void UIRewardPopUp::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("cardTemplate", cardTemplate)("rowTemplate", rowTemplate)("prizeTitle", prizeTitle);
  f("prizeParents", prizeParents)("burst", burst)("claimButtonFx", claimButtonFx)("claimTx", claimTx);
  f("backGroundImages", backGroundImages)("eventRewardsType", eventRewardsType)("rewardColors", rewardColors);
  f("rewardsOnScreen", rewardsOnScreen)("OnButton", &UIRewardPopUp::OnButton);
}

void UIRewardPopUp::OnCreate() {
  _rewardController->RegisterUIComponent(Ref<UIRewardPopUp>(*this));
  hub->Subscribe<OpenRewardPopUp>(*this, &UIRewardPopUp::OnQueueTurn);
  if (auto data = DataManager::Instance()) data->PlayerChanged.Add(*this, [this] { medals.clear(); });
}

// ---- The kinds of prizes

void UIRewardPopUp::OpenCalendarReward(Cards cards) {
  Present({PrizeType::PlokDailyCalendarReward, 0, std::move(cards)});
}

void UIRewardPopUp::OpenShopReward(Cards cards) {
  const std::size_t picture = cards.empty() ? 0 : 1;
  Present({PrizeType::StoreGift, picture, std::move(cards)});
}

void UIRewardPopUp::OpenPlokDashReward(const DashRewardPrizeDataWrapper& placing, Cards cards) {
  const std::size_t place = std::min<std::size_t>(std::size_t(placing.positionIndex), 3);
  Present({PrizeType::PlokDashTournamentReward, place, std::move(cards), PopUpBackGroundColor(place),
           placing.OnComplete});
}

void UIRewardPopUp::OpenChaseReward(Cards cards, ChasePrizeType medal) {
  medals.push_back(
      {PrizeType::PlokChaseReward, std::size_t(medal), std::move(cards), PopUpBackGroundColor(medal)});
  ServiceLocator::Resolve<IQueueManager>()->AddToQueue(QueueTab::REWARD_SCREEN, true);
}

void UIRewardPopUp::OpenScoreReward(Cards cards, Callback<> onClaimDone) {
  if (cards.empty()) return onClaimDone();
  Present({PrizeType::PlokScoreReward, 0, std::move(cards), PopUpBackGroundColor::Default, onClaimDone});
}

void UIRewardPopUp::OnQueueTurn() {
  if (medals.empty() && !IsOpen()) return ServiceLocator::Resolve<IQueueManager>()->OnContinueQueue();
  for (auto& medal : std::exchange(medals, {})) Present(std::move(medal));
  _rewardController->PopUpOpened();
}

// ---- Showing

void UIRewardPopUp::Present(Prize prize) {
  prizes.push_back(std::move(prize));
  if (prizes.size() == 1) ForceOpenPopUp();
}

void UIRewardPopUp::ForceOpenPopUp() {
  Owner()->SetLast();
  Enter();
  claimButtonFx->Open(0.5f);
  SetPreset(prizes.front());
  firstCard = 0;
  dealing.Stop();
  dealing = StartRoutine(ShowPage(0.5f));
}

void UIRewardPopUp::SetPreset(const Prize& prize) {
  prizeTitle->SetActive(prize.type != PrizeType::PlokDashTournamentReward);
  if (std::size_t(prize.color) < rewardColors.size())
    for (auto& image : backGroundImages) image->color = rewardColors[std::size_t(prize.color)];
  for (auto& preset : eventRewardsType) {
    preset.RewardParent->SetActive(preset.PopUpType == prize.type);
    for (std::size_t i = 0; i < preset.Rewards.size(); i++) preset.Rewards[i]->SetActive(i == prize.picture);
  }
}

// All cards of the page are laid out unseen, and then turned over one after another.
Routine UIRewardPopUp::ShowPage(float delay) {
  for (auto& row : prizeParents->Children()) Destroy(row);
  const auto type = prizes.front().type;
  const bool wasClaimed = type == PrizeType::PlokDailyCalendarReward || type == PrizeType::StoreGift;
  claimTx->SetTagText(HasMorePages() ? "NEXT" : wasClaimed ? "GREAT" : "CLAIM");
  const Cards& cards = prizes.front().cards;
  const std::size_t end = std::min(cards.size(), firstCard + CardsInRow * std::size_t(rewardsOnScreen));
  std::vector<Ref<Animator>> dealt;
  Ref<SceneObject> row;
  for (std::size_t i = firstCard; i < end; i++) {
    if (i % CardsInRow == 0) row = Instantiate(rowTemplate, prizeParents);
    auto card = Instantiate(cardTemplate, row);
    card->GetInChildren<CardItem>(true)->Set(cards[i]);
    dealt.push_back(card->Get<Animator>());
  }
  const float zoom = dealt.size() <= 2 ? 1.4f : dealt.size() <= CardsInRow ? 1.12f : 1;
  prizeParents->scale = {zoom, zoom};

  burst->SetActive(false);
  co_await Seconds(delay);
  burst->SetActive(true);
  if (Sounds::Instance) Sounds::Instance->Play_Game_Win_Star(0);
  for (auto& card : dealt) {
    card->SetTrigger("Turn");
    if (Sounds::Instance) Sounds::Instance->Play_Score_Reward_Fly();
    co_await Seconds(0.15f);
  }
}

bool UIRewardPopUp::HasMorePages() const {
  return firstCard + CardsInRow * std::size_t(rewardsOnScreen) < prizes.front().cards.size();
}

// ---- Claiming

void UIRewardPopUp::OnButton() {
  if (prizes.empty() || !HasMorePages()) return ClaimRewards();
  ClickSound();
  firstCard += CardsInRow * std::size_t(rewardsOnScreen);
  dealing.Stop();
  dealing = StartRoutine(ShowPage(0));
}

void UIRewardPopUp::ClaimRewards() {
  if (prizes.empty()) return;
  ClickSound();
  const Callback<> claimed = prizes.front().claimed;
  prizes.pop_front();
  if (prizes.empty()) {
    dealing.Stop();
    claimButtonFx->Close();
    Leave();
  } else {
    ForceOpenPopUp();
  }
  claimed();
}
