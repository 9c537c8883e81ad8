// The calendar of Time.h: the machine's, or the one that a test steps.
#include <chrono>
#include <ctime>
#include <fstream>

#include "engine/DeviceClock.h"
#include "engine/Engine.h"
#include "engine/Time.h"

using namespace std::chrono;

namespace {

std::atomic<std::int64_t> error = 0;  // both pretended
std::atomic<int> journey = 0;

bool Stepped() { return Engine::Running() && Engine::Get().Options().utcMilliseconds; }

// What local time adds to UTC at that moment.
milliseconds LocalOffset(std::int64_t utc) {
  if (Stepped()) return minutes(Engine::Get().Options().utcOffsetMinutes + journey);
  std::time_t t = std::time_t(floor<seconds>(milliseconds(utc)).count());
  std::tm local{};
  localtime_r(&t, &local);
  return seconds(local.tm_gmtoff);
}

}  // namespace

double DeviceClock::Steady() {
  if (Stepped()) return double(Engine::Get().clock.utcMilliseconds) / 1000;
  std::timespec now{};
  clock_gettime(CLOCK_BOOTTIME, &now);
  return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

std::string DeviceClock::SteadySince() {
  std::string start = "stepped";
  if (!Stepped()) std::getline(std::ifstream("/proc/sys/kernel/random/boot_id"), start);
  return start;
}

void DeviceClock::PretendError(std::int64_t seconds) { error = seconds; }
void DeviceClock::PretendJourney(int minutes) { journey = minutes; }

namespace Calendar {

std::int64_t UtcMilliseconds() {
  if (Stepped()) return Engine::Get().clock.utcMilliseconds + 1000 * error;
  return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

DateTime Local() { return FromUtcMilliseconds(UtcMilliseconds(), true); }
DateTime Utc() { return FromUtcMilliseconds(UtcMilliseconds(), false); }

DateTime FromUtcMilliseconds(std::int64_t ms, bool local) {
  sys_time<milliseconds> moment(milliseconds(ms) + (local ? LocalOffset(ms) : milliseconds(0)));
  auto day = floor<days>(moment);
  year_month_day date(day);
  hh_mm_ss time(moment - day);
  return {.year = int(date.year()),
          .month = int(unsigned(date.month())),
          .day = int(unsigned(date.day())),
          .hour = int(time.hours().count()),
          .minute = int(time.minutes().count()),
          .second = int(time.seconds().count()),
          .millisecond = int(time.subseconds().count()),
          .dayOfYear = int((day - sys_days(date.year() / January / 1)).count()) + 1,
          .dayOfWeek = int(weekday(day).c_encoding())};
}

std::int64_t ToUtcMilliseconds(const DateTime& t, bool local) {
  // Through the month's first day, so that day 32 or month 13 is the one after.
  auto month = year(t.year) / January / 1 + months(t.month - 1);
  auto moment = sys_days(month) + days(t.day - 1) + hours(t.hour) + minutes(t.minute) + seconds(t.second) +
                milliseconds(t.millisecond);
  std::int64_t ms = duration_cast<milliseconds>(moment.time_since_epoch()).count();
  if (!local) return ms;
  // The offset belongs to the moment itself, which is known only to within it: the second look settles it.
  std::int64_t guess = ms - LocalOffset(ms).count();
  return ms - LocalOffset(guess).count();
}

}  // namespace Calendar
