// Runs the daily calendar: which day the player is on, which days were missed and may be bought back, and
// what a claim grants. Its popup shows what it finds here and reports the taps. Counters, calendar, payment
// and goods of a claim are one save.
#pragma once

#include <span>

#include "data/Goods.h"
#include "economy/IDailyCalendarController.h"
#include "economy/calendar/DailyCalendarConfig.h"
#include "engine/Math.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"

class DailyCalendar;
class IRewardController;
struct CalendarPrizeSelectedMessage;
struct DoubleUpRewardPopupClosedMessage;
struct RewardScreenClosedMessage;

class DailyCalendarController final : public IDailyCalendarController, public Tracked {
 public:
  DailyCalendarController(std::shared_ptr<IDailyCalendarConfig> config, std::shared_ptr<IMessageHub> hub);

  void OpenPopup() override;

  // ---- For the popup
  void OnDailyCalendarReady(Ref<DailyCalendar> view);
  void StartOverClicked();
  void ClaimClicked();
  bool canClosePopup() const { return phase == Phase::CLAIMED; }

  const std::vector<CalendarDay>& Days() const { return _calendarRewards; }
  int CurrentPosition() const { return _currentPrizeDay; }  // past the last day when the calendar is through
  std::span<const CalendarDay> MissedRewards() const;       // from the current position on
  int CatchUpCost() const;
  bool OffersStartOver() const { return _restartCalendar; }

 private:
  enum class Phase { CHOOSING, OFFERING_VIDEO, CLAIMED };

  void SetupCalendar();
  std::span<CalendarDay> DaysToClaim();
  void Claim();
  void ReportMissedDays(bool purchased) const;

  void OnMissedDaysPurchased();
  void OnPrizeSelected(const CalendarPrizeSelectedMessage& message);
  void OnAdWatched(const DoubleUpRewardPopupClosedMessage& message);
  void OnRewardScreenClosed(const RewardScreenClosedMessage& message);

  std::shared_ptr<IDailyCalendarConfig> _dailyCalendarConfig;
  std::shared_ptr<IMessageHub> _gameMessageHub;
  LazySLV<IRewardController> rewardController;
  Ref<DailyCalendar> _dailyCalendar;

  // Of one opening
  Phase phase = Phase::CLAIMED;
  std::vector<CalendarDay> _calendarRewards;  // with the player's picks
  int _currentDayOfYear = 0, _currentPrizeDay = 0, _catchUpsUsed = 0;
  int _missedDays = 0;  // that may be bought
  bool _restartCalendar = false, _adWatched = false;
};

// Days since a calendar's last claim. A day ahead was stored by a wrong clock, and counts as today from now
// on.
int DaysSinceDailyReward();

// A day's coins spring from the reward popup's gift: from the middle, their amount would cover the card's.
inline constexpr Vec2 CalendarCoinsStart{0, 2.9f};
