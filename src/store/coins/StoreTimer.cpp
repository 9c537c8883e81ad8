#include "store/coins/StoreTimer.h"

#include "backend/ILoginService.h"
#include "data/PlayerPrefsManager.h"
#include "framework/GeneralFunctions.h"
#include "framework/HybridDebug.h"
#include "fx/FxLanguage.h"
#include "store/IStoreCatalogue.h"

static const Register<StoreTimer> type;
static const Register<SalesTimer> salesType;
static const Register<EarlyExpiringSalesOrOfferTimer> earlyType;

void StoreTimer::Bind(Fields& f) {
  f("_elementToActivate", _elementToActivate)("_timerTx", _timerTx);
  f("_elementToActivateWhenTheTimerExpire", _elementToActivateWhenTheTimerExpire);
}

// ---- What is counted

StoreTimer::RelativeTimerInfo StoreTimer::GetRelativeTimer(const SaleInformation& window, bool useUtc) {
  const std::int64_t now = TimeUtility::EpochTime(useUtc ? TimeUtility::UtcNow() : TimeUtility::Now());
  const std::int64_t left = window.PromoStart <= now && now <= window.Promoend ? window.Promoend - now : 0;
  return {left, Time::Real(), Time::Real() + double(left)};
}

SaleInformation StoreTimer::StoreOfferWindow() {
  auto& prefs = PlayerPrefsManager::state;
  return {.Promoend = GeneralFunctions::PlokTimeToEpoch(prefs.storeOfferTo),
          .PromoStart = GeneralFunctions::PlokTimeToEpoch(prefs.storeOfferFrom)};
}

StoreTimer::RelativeTimerInfo SalesTimer::GetTimer() const {
  const SaleInformation sale = _coinStorePurchaser->GetGlobalOfferInformation();
  return sale.IsPromosale ? GetRelativeTimer(sale, true) : RelativeTimerInfo();
}

StoreTimer::RelativeTimerInfo EarlyExpiringSalesOrOfferTimer::GetTimer() const {
  const RelativeTimerInfo sale = SalesTimer::GetTimer();
  if (!PlayerPrefsManager::state.storeOfferOn ||
      _coinStorePurchaser->PreZkvStarterPackProductStoreEntries().entries.empty())
    return sale;
  const RelativeTimerInfo offer = GetRelativeTimer(StoreOfferWindow(), false);
  if (offer.TotalSecond < 1 || (sale.TotalSecond > 0 && sale.TotalSecond < offer.TotalSecond)) return sale;
  HybridDebug::Log(DebugLogType::Log, "&& use Offer timer {}", offer.TotalSecond);
  return offer;
}

// ---- Counting

void StoreTimer::OnCreate() {
  if (_loginService) _loginService->OnLogin.OnEvent.Add(*this, &StoreTimer::OnLogin);
  SetVisibility(false);
}

void StoreTimer::OnEnable() {
  running.Stop();
  running = StartRoutine(Run());
}

void StoreTimer::OnLogin(ILoginService& service) {
  if (service.IsAuthenticated() && ActiveAndEnabled()) OnEnable();
}

Routine StoreTimer::Run() {
  co_await Until([this] { return _coinStorePurchaser && _coinStorePurchaser->SalesInformationReady(); });
  Setuptimer();
  while (UpdateTimer()) co_await RealSeconds(1);
  SetVisibility(false);
}

void StoreTimer::Setuptimer() {
  relativeTimerInfo = GetTimer();
  IsValidOffer = relativeTimerInfo.TotalSecond > 0;
  SetVisibility(IsValidOffer);
  OnValidOffer(IsValidOffer);
}

bool StoreTimer::UpdateTimer() {
  if (relativeTimerInfo.EndTime <= Time::Real()) return false;
  if (_timerTx) _timerTx->SetText(TimeLeft());
  return true;
}

std::string StoreTimer::TimeLeft() const {
  constexpr double Longest = 1e9;  // a server may name any end
  const auto left = std::int64_t(std::clamp(relativeTimerInfo.EndTime - Time::Real(), 0.0, Longest));
  return fmt::format("{:02}:{:02}:{:02}", left / 3600, left / 60 % 60, left % 60);
}

void StoreTimer::SetVisibility(bool runs) {
  for (auto& object : _elementToActivate)
    if (object) object->SetActive(runs);
  for (auto& object : _elementToActivateWhenTheTimerExpire)
    if (object) object->SetActive(!runs);
}
