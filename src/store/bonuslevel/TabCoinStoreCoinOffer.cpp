#include "store/bonuslevel/TabCoinStoreCoinOffer.h"

#include "analytics/DeltaDNAManager.h"
#include "analytics/EngineAnalytics.h"
#include "data/PlayerPrefsManager.h"
#include "data/PlokConfigurations.h"
#include "data/Wallet.h"
#include "data/state/MapState.h"
#include "data/state/ProgressState.h"
#include "economy/IAdsManager.h"
#include "fx/FxLanguage.h"
#include "fx/Music.h"
#include "messages/PiggyBank.h"
#include "messages/Store.h"
#include "shell/Curtain.h"
#include "shell/Loader.h"
#include "shell/MainManager.h"
#include "shell/UIOverlay.h"

static const Register<TabCoinStoreCoinOffer> type;

namespace {

constexpr auto Video = VideoAdName::CoinOfferVideo;

const char* TitleOf(CoinOfferType offer) {
  if (offer == CoinOfferType::COIN_OFFER_MEGA) return "COIN_OFFER_TITLE_MEGA";
  return offer == CoinOfferType::COIN_OFFER_SUPER ? "COIN_OFFER_TITLE_SUPER" : "COIN_OFFER_TITLE";
}

void ToTheMap() {
  if (Curtain::Instance) Curtain::Instance->GoToScene("Map", true);
}

}  // namespace

void TabCoinStoreCoinOffer::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("titleTx", titleTx)("coinsTx", coinsTx)("multipliedCoinsTx", multipliedCoinsTx)("multiplierTx",
                                                                                    multiplierTx);
  f("playAdButton", playAdButton)("noInternetButton", noInternetButton);
  f("PlayVideoReward", &TabCoinStoreCoinOffer::PlayVideoReward);
}

void TabCoinStoreCoinOffer::OnEnable() {
  if (hub) hub->Subscribe<OpenCoinOfferTabMessage>(*this, &TabCoinStoreCoinOffer::Open);
}

void TabCoinStoreCoinOffer::OnDisable() {
  if (hub) hub->UnsubscribeAll(*this);
}

void TabCoinStoreCoinOffer::Open(const OpenCoinOfferTabMessage& message) {
  auto& prefs = PlayerPrefsManager::state;
  if (prefs.coinOfferShowInLevel < 0 || progressState.worldLevelId < prefs.coinOfferShowInLevel)
    return ToTheMap();
  const int multiplier = std::max(MainManager::configurations().DoorOffer()->Multiplier, 1);
  _coinsAlreadyCounted = message.CoinAmount;
  _coinsTotal = int(std::min<std::int64_t>(std::int64_t(message.CoinAmount) * multiplier, INT32_MAX));
  Enter(0.25f);
  titleTx->SetTagText(TitleOf(prefs.coinOfferType));
  coinsTx->SetText(_coinsAlreadyCounted);
  multipliedCoinsTx->SetText(_coinsTotal);
  multiplierTx->SetText(fmt::format("x{}", multiplier));
  StartRoutine(WaitForVideo());
  EngineAnalytics::ReportScreenVisit("DoorCoinOffer", progressState.worldLevelNum, MainManager::coins(),
                                     multiplier);
}

Routine TabCoinStoreCoinOffer::WaitForVideo() {
  while (IsOpen()) {
    const bool ready = _adsManager->IsCoinOfferAdReady();
    playAdButton->SetActive(ready);
    noInternetButton->SetActive(!ready);
    if (ready) break;
    co_await Seconds(0.4f);
  }
}

void TabCoinStoreCoinOffer::PlayVideoReward() {
  if (!IsOpen() || std::exchange(watching, true)) return;
  ClickSound();
  if (Loader::Instance) Loader::Instance->Show();
  if (Music::Instance && PlayerPrefsManager::state.settingsMusicOn) Music::Instance->Pause();
  DeltaDNAManager::EventVideoReward("customADRequest", Video);
  if (_adsManager->ShowCoinOfferAd({*this, &TabCoinStoreCoinOffer::OnVideo})) return;
  UIOverlay::ShowFloatingText("TRY_LATER");
  OnVideo(false);
}

void TabCoinStoreCoinOffer::OnVideo(bool watched) {
  if (!std::exchange(watching, false)) return;
  if (Music::Instance) Music::Instance->StartOrStopSong();
  if (Loader::Instance) Loader::Instance->Hide();
  if (watched) {
    DeltaDNAManager::EventVideoReward("customADServed", Video);
    DeltaDNAManager::EventVideoReward("customADWin", Video);
    DeltaDNAManager::EventTransactionReward("VIDEOREWARD_COINOFFER", {});
    DeltaDNAManager::EventDoorOfferReward(_coinsAlreadyCounted, _coinsTotal);
    mapState.flyingCoins = _coinsTotal;
    Wallet::Grant(Sku::Coins, _coinsTotal - _coinsAlreadyCounted,
                  fmt::format("DOOR_{}", progressState.worldLevelId));
    hub->SendMessage(
        PiggyBankUpdateMessage(*this, PiggyBankSource::BONUS_LEVEL_MULTIPLIER_AD, 0, _coinsAlreadyCounted));
  } else {
    DeltaDNAManager::EventVideoReward("customADFail", Video);
  }
  Close();
}

void TabCoinStoreCoinOffer::CloseX() {
  if (!IsOpen() || watching) return;
  ClickCloseSound();
  Close();
}

void TabCoinStoreCoinOffer::Close() {
  if (Leave()) ToTheMap();
}
