#include "economy/PiggyBankViews.h"

#include "economy/IPiggyBankManager.h"
#include "engine/Animator.h"
#include "engine/Text.h"
#include "fx/CoinFlights.h"
#include "messages/PiggyBank.h"

static const Register<PiggyBankButton> buttonType;
static const Register<PiggyBankLevelClear> levelClearType;

float PiggyBankUIBase::Share(int balance, int most) {
  return most > 0 ? Clamp01(float(balance) / float(most)) : 0;
}

void PiggyBankUIBase::Bind(Fields& f) {
  f("_fullText", _fullText)("_currentCoinsText", _currentCoinsText);
  f("_balanceSliderImage", _balanceSliderImage);
}

void PiggyBankUIBase::OnEnable() {
  if (hub) hub->Subscribe<PiggyBankBalanceUpdatedMessage>(*this, &PiggyBankUIBase::OnBalanceUpdated);
}

void PiggyBankUIBase::OnDisable() {
  if (hub) hub->UnsubscribeAll(*this);
}

void PiggyBankUIBase::OnBalanceUpdated(const PiggyBankBalanceUpdatedMessage& message) {
  if (message.coinsBalance != _currentBalance && !StopAutoUpdatingBalance) AnimateBalanceUpdate();
}

void PiggyBankUIBase::SetUpUI(bool mapIcon) {
  SetValues(mapIcon);
  SetUI(false);
}

void PiggyBankUIBase::AnimateBalanceUpdate() {
  SetValues(false);
  SetUI(true);
}

void PiggyBankUIBase::SetValues(bool mapIcon) {
  _maxBalance = _piggyBankManager->MaxBalance();
  const int stillToFly = mapIcon && _currentBalance != _maxBalance ? _piggyBankManager->BonusLevelCoins() : 0;
  _currentBalance = std::max(0, _piggyBankManager->CurrentBalance() - stillToFly);
}

void PiggyBankUIBase::SetUI(bool animateSlider) {
  if (_currentCoinsText) _currentCoinsText->text = fmt::format("{}/{}", _currentBalance, _maxBalance);
  if (_fullText) _fullText->SetActive(_piggyBankManager->CurrentBalance() >= _maxBalance);
  if (!_balanceSliderImage) return;
  sliding.Stop();
  if (animateSlider && Owner()->ActiveInTree())
    sliding = StartRoutine(Slide(Share(_currentBalance, _maxBalance)));
  else
    _balanceSliderImage->fill = Share(_currentBalance, _maxBalance);
}

Routine PiggyBankUIBase::Slide(float to) {
  const float from = _balanceSliderImage->fill;
  for (float elapsed = 0; elapsed < 1; elapsed += Time::Delta()) {
    _balanceSliderImage->fill = Lerp(from, to, elapsed);
    co_await NextFrame();
  }
  _balanceSliderImage->fill = to;
}

// ---- On the map

void PiggyBankButton::Bind(Fields& f) {
  PiggyBankUIBase::Bind(f);
  f("_flyingCoins", _flyingCoins)("Open", &PiggyBankButton::Open);
}

void PiggyBankButton::Open() {
  if (TakesTap()) _piggyBankManager->OpenPopup(false);
}

void PiggyBankButton::SetActive(bool active) {
  Owner()->SetActive(active && _piggyBankManager->ShouldShowMapUI());
  if (!Owner()->ActiveInTree()) return;
  SetUpUI(true);
  StartRoutine(FlyCoins());
}

Routine PiggyBankButton::FlyCoins() {
  if (!_flyingCoins || !_piggyBankManager->ShouldShowGameUI() || _piggyBankManager->BonusLevelCoins() < 1)
    co_return;
  co_await Seconds(1);
  _flyingCoins->Init(_piggyBankManager->BonusLevelCoins(), {*this, &PiggyBankButton::UpdateDisplayedBalance});
  _piggyBankManager->ResetBonusLevelCoins();
}

// ---- After a won level

void PiggyBankLevelClear::Bind(Fields& f) {
  PiggyBankUIBase::Bind(f);
  f("_animator", _animator)("_iconAnimator", _iconAnimator);
  f("_collectParticles", _collectParticles)("_fullParticles", _fullParticles);
}

void PiggyBankLevelClear::SetActive(bool active) {
  if (!_piggyBankManager->ShouldShowGameUI()) return;
  if (active) {
    Owner()->SetActive(true);
    SetUpUI(false);
  }
  _animator->SetTrigger(active ? "Show" : "Hide");
  StopAutoUpdatingBalance = active;
}

void PiggyBankLevelClear::UpdateDisplayedBalance() {
  AnimateBalanceUpdate();
  const bool full = _piggyBankManager->CurrentBalance() >= _piggyBankManager->MaxBalance();
  _iconAnimator->SetTrigger(full ? "Bounce" : "Collect");
  for (auto& particles : {_collectParticles, _fullParticles}) particles->SetActive(false);
  (full ? _fullParticles : _collectParticles)->SetActive(true);
}
