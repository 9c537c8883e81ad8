#include "economy/CoinBalance.h"

#include "data/state/MapState.h"
#include "framework/GeneralFunctions.h"
#include "fx/AtlasGUI2.h"
#include "fx/FxBounce.h"
#include "fx/FxLanguage.h"
#include "fx/GeneralFx.h"
#include "fx/Sounds.h"
#include "fx/Texts.h"
#include "messages/Coins.h"
#include "shell/MainManager.h"

static const Register<CoinBalance> type;
static const Register<CoinButtonBase> plainType;

static constexpr float LongestWait = 3;  // seconds

void CoinBalance::Bind(Fields& f) {
  f("valueTx", valueTx)("coinT", coinT)("bounce", bounce);
  f("animationCurve", animationCurve)("animLength", animLength)("animStep", animStep);
}

void CoinBalance::OnEnable() {
  SubscribeMessages();
  Texts::OnLanguageChanged.Add(*this, [this] {  // which writes numbers in its own way
    if (currentCoins >= 0) ShowWithout(MainManager::coins() - currentCoins);
  });
  if (!countsUp) SetCoinsText();
}

void CoinBalance::OnStart() {
  if (currentCoins < 0) SetCoinsText();
}

void CoinBalance::OnDisable() {
  UnsubscribeMessages();
  Texts::OnLanguageChanged.RemoveOwner(*this);
  animCoinNumber = false;
}

void CoinBalance::SubscribeMessages() {
  if (!hub) return;
  UnsubscribeMessages();
  hub->Subscribe<UpdateCoinsBalanceMessage>(*this, &CoinBalance::OnCoinValueUpdated);
}

void CoinBalance::UnsubscribeMessages() {
  if (hub) hub->UnsubscribeAll(*this);
}

void CoinBalance::OnCoinValueUpdated(const UpdateCoinsBalanceMessage& message) {
  if (countsUp)
    Set(message.pumpIt, message.timeOut);
  else
    SetCoinsText();
}

void CoinBalance::SetCoinsText() { ShowWithout(0); }

void CoinBalance::ShowWithout(int coins) {
  currentCoins = std::max(0, MainManager::coins() - coins);
  if (valueTx) valueTx->SetText(GeneralFunctions::CultureNumberToString(currentCoins));
}

void CoinBalance::Refresh() {
  if (currentCoins < 0)
    SetCoinsText();
  else
    Set(false, true);
}

void CoinBalance::Set(bool pumpit, bool timeOut) {
  if (!animCoinNumber && Owner()->ActiveInTree()) {
    if (MainManager::coins() > currentCoins)
      StartRoutine(CoinNumberAnim(timeOut));
    else
      SetCoinsText();
  }
  if (!pumpit) return;
  if (Sounds::Instance) Sounds::Instance->Play_Coin_Count();
  if (bounce) bounce->Init();
}

// Always towards the balance of the moment: more may come in meanwhile.
Routine CoinBalance::CoinNumberAnim(bool timeOut) {
  animCoinNumber = waitFlyingCoins = true;
  co_await NextFrame();  // coins are granted first and sent flying afterwards
  for (float waited = 0; waitFlyingCoins; waited += Time::Delta()) {
    const bool inTheAir = FxMapCoinToCoins::AnyFlying(), announced = mapState.flyingCoins > 0;
    const bool patient = waited < LongestWait;
    if (!(inTheAir ? patient || !timeOut : announced && patient)) break;
    co_await NextFrame();
  }
  int shown = std::max(currentCoins, 0);
  float nextStep = animStep;
  for (float elapsed = 0; elapsed <= animLength; elapsed += Time::Delta()) {
    if (elapsed >= nextStep) {
      nextStep += animStep;
      float share = elapsed / animLength;
      if (!animationCurve.key.empty()) share = animationCurve.Evaluate(share);
      const int now = currentCoins + int((double(MainManager::coins()) - currentCoins) * share);
      if (now > shown && valueTx) valueTx->SetText(GeneralFunctions::CultureNumberToString(shown = now));
    }
    co_await NextFrame();
  }
  SetCoinsText();
  animCoinNumber = false;
}

std::optional<Vec2> CoinBalance::CoinPlace() const {
  return coinT ? std::optional(coinT->WorldPosition()) : std::nullopt;
}

void CoinBalance::IncVirtual(int) {
  waitFlyingCoins = false;
  if (!coinT) return;
  if (Sounds::Instance) Sounds::Instance->Play_Coin_Count();
  GeneralFx::RazireStars(coinT, coinT->WorldPosition(), {}, AtlasGUI2::state.sprStarWhite, 2, 0.2f, 0.1f, 1,
                         0.4f, false);
  if (bounce) bounce->Init();
}

bool CoinBalance::IsAnimatingCoins() const {
  return animCoinNumber || mapState.flyingCoins > 0 || FxMapCoinToCoins::AnyFlying();
}
