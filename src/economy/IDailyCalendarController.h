// The calendar of daily rewards.
#pragma once

class IDailyCalendarController {
 public:
  virtual ~IDailyCalendarController() = default;
  virtual void OpenPopup() = 0;  // reports back to the popup queue, at once when there is nothing to show
};
