#include "economy/calendar/DoubleUpRewardPopup.h"

#include "analytics/DeltaDNAManager.h"
#include "economy/Goods.h"
#include "economy/IAdsManager.h"
#include "engine/Graphic.h"
#include "fx/GoodsIcons.h"
#include "fx/Music.h"
#include "fx/Sounds.h"
#include "messages/Calendar.h"
#include "shell/Loader.h"

static const Register<DoubleUpRewardPopup> type;

static void Report(const char* event) {
  DeltaDNAManager::EventVideoReward(event, VideoAdName::DoubleUpReward);
}

void DoubleUpRewardPopup::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("playAdButton", playAdButton)("noInternetButton", noInternetButton);
  f("DoublePrizeContainer", DoublePrizeContainer)("AddPrizeContainer", AddPrizeContainer);
  f("doublePrizeImage", doublePrizeImage)("addPrizeOneImage", addPrizeOneImage);
  f("addPrizeTwoImage", addPrizeTwoImage)("PlayVideoReward", &DoubleUpRewardPopup::PlayVideoReward);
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
  Enter(0.25f);
  StartRoutine(WaitForVideo());
}

Routine DoubleUpRewardPopup::WaitForVideo() {
  while (IsOpen()) {
    const bool ready = _adManager->IsCoinOfferAdReady();
    playAdButton->SetActive(ready);
    noInternetButton->SetActive(!ready);
    if (ready) break;
    co_await Seconds(0.4f);
  }
}

void DoubleUpRewardPopup::PlayVideoReward() {
  if (!IsOpen() || std::exchange(playing, true)) return;
  ClickSound();
  if (Loader::Instance) Loader::Instance->Show();
  if (Music::Instance) Music::Instance->Pause();
  Report("customADRequest");
  if (_adManager->ShowCoinOfferAd({*this, &DoubleUpRewardPopup::OnVideoResult})) return;
  EndWaiting();
  Report("customADFail");
  playAdButton->SetActive(false);
  noInternetButton->SetActive(true);
}

void DoubleUpRewardPopup::EndWaiting() {
  playing = false;
  if (Music::Instance) Music::Instance->StartOrStopSong();
  if (Loader::Instance) Loader::Instance->Hide();
}

void DoubleUpRewardPopup::OnVideoResult(bool watched) {
  EndWaiting();
  if (watched) Report("customADServed");
  Report(watched ? "customADWin" : "customADFail");
  if (watched && Sounds::Instance) Sounds::Instance->Play_Double_Reward();
  Answer(watched);
}

// While a video runs, its end gives the answer.
void DoubleUpRewardPopup::CloseX() {
  if (playing || !IsOpen()) return;
  ClickCloseSound();
  Answer(false);
}

void DoubleUpRewardPopup::Answer(bool watched) {
  if (Leave()) hub->SendMessage(DoubleUpRewardPopupClosedMessage(*this, watched));
}
