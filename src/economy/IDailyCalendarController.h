// The calendar of daily rewards.
#pragma once

class IDailyCalendarController {
 public:
  virtual ~IDailyCalendarController() = default;
  virtual int minDailyRewardLevel() const { return 12; }  // the first level number at which it shows
  virtual void OpenPopup() = 0;  // reports back to the popup queue, at once when there is nothing to show
};
