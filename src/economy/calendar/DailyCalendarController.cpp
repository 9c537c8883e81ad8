#include "economy/calendar/DailyCalendarController.h"

#include "analytics/DeltaDNAManager.h"
#include "data/PlayerPrefsManager.h"
#include "data/PlokConfigurations.h"
#include "data/Wallet.h"
#include "data/records/FeatureFlags.h"
#include "data/state/MapState.h"
#include "data/state/ProgressState.h"
#include "economy/IRewardController.h"
#include "economy/calendar/DailyCalendar.h"
#include "economy/calendar/TabDailyCalendar.h"
#include "engine/Prefs.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "framework/GeneralFunctions.h"
#include "messages/Calendar.h"
#include "messages/Rewards.h"
#include "shell/IQueueManager.h"
#include "shell/MainManager.h"
#include "shell/PopupManager.h"
#include "store/CoinStoreOpening.h"

static constexpr int LongestGap = 3;  // days since the last claim, up to which the missed ones can be bought

// A claim that lies ahead counts as today's. The clock was ahead then; or it is behind now, and when it has come
// right the days that it skips were none that the player has missed.
int DaysSinceDailyReward() {
  static constexpr std::string_view LatestKey = "dailyRewardLatestDay";
  auto& prefs = PlayerPrefsManager::state;
  const int today = GeneralFunctions::TimeStampToDays(), latest = Prefs::GetInt(LatestKey);
  int last = prefs.dailyRewardDay;
  if (last > today) {
    Prefs::SetInt(LatestKey, last);
    last = today;
  } else if (today - last > 1 && last < latest && latest <= today) {
    last = latest;
  }
  if (last != prefs.dailyRewardDay)
    PlayerPrefsManager::SetDailyReward(last, prefs.dailyRewardWeekday, prefs.catchUpsUsed);
  // Days are counted as if each year had 365: New Year's Day after a leap year has the number of the day before.
  if (last == today && prefs.dailyRewardYear > 0 && prefs.dailyRewardYear < Calendar::Local().year) return 1;
  return today - std::max(last, 0);
}

DailyCalendarController::DailyCalendarController(std::shared_ptr<IDailyCalendarConfig> config,
                                                 std::shared_ptr<IMessageHub> hub)
    : _dailyCalendarConfig(std::move(config)), _gameMessageHub(std::move(hub)) {
  using T = DailyCalendarController;
  _gameMessageHub->Subscribe<CalendarMissedDayPurchasedMessage>(*this, &T::OnMissedDaysPurchased);
  _gameMessageHub->Subscribe<CalendarPrizeSelectedMessage>(*this, &T::OnPrizeSelected);
  _gameMessageHub->Subscribe<DoubleUpRewardPopupClosedMessage>(*this, &T::OnAdWatched);
  _gameMessageHub->Subscribe<RewardScreenClosedMessage>(*this, &T::OnRewardScreenClosed);
}

// ---- Opening

void DailyCalendarController::OpenPopup() {
  if (!MainManager::configurations().FeatureFlags()->configurableCalendar) {
    if (!TabDailyCalendar::Instance)
      Instantiate(LoadTemplate("UI/TabDailyCalendar"), MainManager::Instance->popupParent);
    return TabDailyCalendar::Instance->Open();
  }
  const bool open = _dailyCalendar && _dailyCalendar->IsOpen();
  const bool due = !open && progressState.worldLevelNum >= minDailyRewardLevel() &&
                   (DaysSinceDailyReward() > 0 || PlayerPrefsManager::state.dailyRewardWeekday < 0) &&
                   _dailyCalendarConfig->GetCurrentCalendarRewards().size() > 1;
  if (due)
    PopupManager::Instance()->Open(PopupName::DailyCalendarNew);
  else
    ServiceLocator::Resolve<IQueueManager>()->OnContinueQueue();
}

void DailyCalendarController::OnDailyCalendarReady(Ref<DailyCalendar> view) {
  _dailyCalendar = view;
  SetupCalendar();
}

void DailyCalendarController::SetupCalendar() {
  auto& prefs = PlayerPrefsManager::state;
  const int gap = DaysSinceDailyReward();
  _calendarRewards = _dailyCalendarConfig->GetCurrentCalendarRewards();
  const int length = int(_calendarRewards.size());
  _currentDayOfYear = GeneralFunctions::TimeStampToDays();
  _currentPrizeDay = std::clamp(prefs.dailyRewardWeekday, -1, length - 1) + 1;
  _catchUpsUsed = prefs.catchUpsUsed;

  const bool broken = _currentPrizeDay > 0 && gap > 1;
  const bool mendable =
      broken && gap <= LongestGap && _catchUpsUsed < _dailyCalendarConfig->maxCatchUpCount();
  _missedDays = mendable ? std::min(gap - 1, length - _currentPrizeDay) : 0;
  _restartCalendar = broken || _currentPrizeDay >= length;
  _adWatched = false;
  phase = Phase::CHOOSING;
}

std::span<const CalendarDay> DailyCalendarController::MissedRewards() const {
  return std::span(_calendarRewards).subspan(std::size_t(_currentPrizeDay), std::size_t(_missedDays));
}

int DailyCalendarController::CatchUpCost() const {
  std::int64_t cost = 0;
  for (auto& day : MissedRewards()) cost += day.catchUpCost;
  return int(std::min<std::int64_t>(cost, INT32_MAX));
}

// The missed days take the place of today's.
std::span<CalendarDay> DailyCalendarController::DaysToClaim() {
  const int count = _restartCalendar ? _missedDays : 1;
  return std::span(_calendarRewards).subspan(std::size_t(_currentPrizeDay), std::size_t(count));
}

// ---- The player's choices. After a claim none counts until the next opening.

void DailyCalendarController::OnPrizeSelected(const CalendarPrizeSelectedMessage& message) {
  if (phase != Phase::CHOOSING) return;
  for (auto& day : DaysToClaim()) {
    if (day.day != message.date) continue;
    for (std::size_t p = 0; p < day.prizes.size(); p++)
      day.prizes[p].prizeClaimed = int(p) == message.prizeSelected;
    if (!_restartCalendar && _dailyCalendar) _dailyCalendar->ShowClaimButton();
  }
}

void DailyCalendarController::ClaimClicked() {
  if (phase != Phase::CHOOSING || _restartCalendar) return;
  const CalendarDay& today = DaysToClaim().front();
  if (!today.adEnabled || !_gameMessageHub->Heard<OpenDoubleRewardPopupMessage>()) return Claim();
  phase = Phase::OFFERING_VIDEO;
  const Sku second = today.prizes.size() > 1 ? Sku(today.prizes[1].skuId) : Sku::None;
  _gameMessageHub->SendMessage(OpenDoubleRewardPopupMessage(*this, Sku(today.prizes[0].skuId), second));
}

void DailyCalendarController::OnAdWatched(const DoubleUpRewardPopupClosedMessage& message) {
  if (phase != Phase::OFFERING_VIDEO) return;
  _adWatched = message.adWatched;
  if (_adWatched) {
    auto& prizes = DaysToClaim().front().prizes;
    for (auto& prize : prizes) prize.prizeClaimed = true;
    if (int& amount = prizes[0].SkuData->amount; prizes.size() == 1)
      amount += std::min(amount, INT32_MAX - amount);
  }
  Claim();
}

void DailyCalendarController::OnMissedDaysPurchased() {
  if (phase != Phase::CHOOSING || _missedDays == 0) return;
  bool paid = false;
  Wallet::Together([&] {
    paid = Wallet::Pay(CatchUpCost(), BuyType::CALENDAR_MISSED_DAY, _missedDays, TabPath::NONE);
    if (!paid) return;
    ReportMissedDays(true);
    _catchUpsUsed++;
    Claim();
  });
  if (!paid) PopupManager::Instance()->Open(PopupName::CoinStore, CoinStoreOpening{TabPath::NONE});
}

void DailyCalendarController::StartOverClicked() {
  if (phase != Phase::CHOOSING) return;
  _catchUpsUsed = 0;
  Wallet::Together([this] {
    PlayerPrefsManager::SetDailyReward(_currentDayOfYear, -1, 0);
    _dailyCalendarConfig->SetDailyCalendarToCurrent();
    _dailyCalendarConfig->SaveCurrentJson();
  });
  ReportMissedDays(false);
  SetupCalendar();
}

void DailyCalendarController::ReportMissedDays(bool purchased) const {
  for (auto& day : MissedRewards())
    DeltaDNAManager::EventCalendarMissedDay(day.day, _missedDays, _catchUpsUsed, purchased);
}

void DailyCalendarController::OnRewardScreenClosed(const RewardScreenClosedMessage& message) {
  if (message.rewardType == RewardType::DAILYCALENDAR && _dailyCalendar) _dailyCalendar->RequestClosing();
}

// ---- The claim

void DailyCalendarController::Claim() {
  phase = Phase::CLAIMED;
  const auto days = DaysToClaim();
  std::vector<RewardItemConfig> taken, leftBehind;
  for (auto& day : days) {
    if (day.prizes.size() == 1) day.prizes[0].prizeClaimed = true;
    for (auto& prize : day.prizes) {
      auto& list = prize.prizeClaimed ? taken : leftBehind;
      auto same = std::ranges::find(list, Sku(prize.skuId), &RewardItemConfig::Sku);
      if (same == list.end()) same = list.insert(same, {Sku(prize.skuId), 0});
      same->Amount += std::min(prize.SkuData->amount, INT32_MAX - same->Amount);
    }
    _dailyCalendarConfig->SetPrizeClaimed(day);
  }
  const Bundle received = Wallet::Sum(taken);
  mapState.flyingCoins += received.coins;  // they fly when the calendar has closed

  Wallet::Together([&] {
    PlayerPrefsManager::SetDailyReward(_currentDayOfYear, _currentPrizeDay + int(days.size()) - 1,
                                       _catchUpsUsed);
    _dailyCalendarConfig->SaveCurrentJson();
    rewardController->GivePrize(RewardItemConfigWrapper{taken});
  });
  if (_dailyCalendar) _dailyCalendar->RequestClosing();

  const CalendarDay& last = days.back();
  DeltaDNAManager::EventTransactionReward("daily_calendar", received);
  DeltaDNAManager::EventCalendarClaimed(received, Wallet::Sum(leftBehind), last.day, last.adEnabled,
                                        _adWatched, DayRewardType::Of(last) == DayRewardType::MysteryBox);
}
