#include "store/bonuslevel/TabCoinStoreCoinOffer.h"

#include "analytics/DeltaDNAManager.h"
#include "analytics/EngineAnalytics.h"
#include "data/PlayerPrefsManager.h"
#include "data/PlokConfigurations.h"
#include "data/Wallet.h"
#include "data/records/DoorOffer.h"
#include "data/state/MapState.h"
#include "data/state/ProgramState.h"
#include "data/state/ProgressState.h"
#include "fx/FxLanguage.h"
#include "messages/PiggyBank.h"
#include "messages/Store.h"
#include "shell/Curtain.h"
#include "shell/MainManager.h"
#include "shell/UIOverlay.h"

static const Register<TabCoinStoreCoinOffer> type;

namespace {

const char* TitleOf(CoinOfferType offer) {
  if (offer == CoinOfferType::COIN_OFFER_MEGA) return "COIN_OFFER_TITLE_MEGA";
  return offer == CoinOfferType::COIN_OFFER_SUPER ? "COIN_OFFER_TITLE_SUPER" : "COIN_OFFER_TITLE";
}

void ToTheMap() {
  if (Curtain::Instance) Curtain::Instance->GoToScene(SceneName::Map, true);
}

}  // namespace

TabCoinStoreCoinOffer::TabCoinStoreCoinOffer() : VideoOfferWindow(VideoAdName::CoinOfferVideo) {}

void TabCoinStoreCoinOffer::Bind(Fields& f) {
  VideoOfferWindow::Bind(f);
  f("titleTx", titleTx)("coinsTx", coinsTx);
  f("multipliedCoinsTx", multipliedCoinsTx)("multiplierTx", multiplierTx);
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
  Offer();
  titleTx->SetTagText(TitleOf(prefs.coinOfferType));
  coinsTx->SetText(_coinsAlreadyCounted);
  multipliedCoinsTx->SetText(_coinsTotal);
  multiplierTx->SetText(fmt::format("x{}", multiplier));
  EngineAnalytics::ReportScreenVisit("DoorCoinOffer", progressState.worldLevelNum, MainManager::coins(),
                                     multiplier);
}

void TabCoinStoreCoinOffer::OnNoVideo() {
  UIOverlay::ShowFloatingText("TRY_LATER");
  Answer(false);
}

void TabCoinStoreCoinOffer::OnAnswer(bool watched) {
  if (watched) GrantTheRest();
  ToTheMap();
}

void TabCoinStoreCoinOffer::GrantTheRest() {
  DeltaDNAManager::EventTransactionReward("VIDEOREWARD_COINOFFER", {});
  DeltaDNAManager::EventDoorOfferReward(_coinsAlreadyCounted, _coinsTotal);
  mapState.flyingCoins = _coinsTotal;
  Wallet::Grant(Sku::Coins, _coinsTotal - _coinsAlreadyCounted,
                fmt::format("DOOR_{}", progressState.worldLevelId));
  hub->SendMessage(
      PiggyBankUpdateMessage(*this, PiggyBankSource::BONUS_LEVEL_MULTIPLIER_AD, 0, _coinsAlreadyCounted));
}
