// The calendar that the player is going through, with the prizes already taken: a copy of the server's, kept
// in a file of its own. A changed calendar of the server waits for the next start over; one that only adds
// days counts at once.
#pragma once

#include "data/records/DailyCalendarJson.h"

struct DayRewardType {
  static constexpr std::string_view Standard = "STANDARD", Special = "SPECIAL", MysteryBox = "MYSTERYBOX";

  static bool Is(const CalendarPrizes& prize, std::string_view type);  // in any letter case
  static std::string_view Of(const CalendarDay& day);                  // the rarest among its prizes
};

class IDailyCalendarConfig {
 public:
  virtual ~IDailyCalendarConfig() = default;
  virtual int maxCatchUpCount() const = 0;  // the server's
  virtual std::vector<CalendarDay> GetCurrentCalendarRewards() = 0;
  virtual void SetPrizeClaimed(const CalendarDay& day) = 0;  // takes over that day's prizes
  virtual void SetDailyCalendarToCurrent() = 0;              // the server's, where it is valid
  virtual void SaveCurrentJson() = 0;
};

class DailyCalendarConfig final : public IDailyCalendarConfig {
 public:
  DailyCalendarConfig();

  int maxCatchUpCount() const override;
  std::vector<CalendarDay> GetCurrentCalendarRewards() override;
  void SetPrizeClaimed(const CalendarDay& day) override;
  void SetDailyCalendarToCurrent() override;
  void SaveCurrentJson() override;
  void AddNewDaysToCalendar();

  // Mends what can be mended, and sorts the days.
  static bool ValidateCalendar(DailyCalendarJson& calendar);

 private:
  bool Load();

  std::string ConfigFileLocation;
  DailyCalendarJson _current;
};
