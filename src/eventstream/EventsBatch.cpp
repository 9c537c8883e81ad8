/*
 * Supplies batches with their ids, their order and the text form of their times, in ticks of 100
 * nanoseconds.
 */
#include "eventstream/EventsBatch.h"

#include <cstdio>
#include <random>

#include "engine/Time.h"
#include "framework/Guid.h"

namespace eventstream {

using namespace std::chrono;

// Not from the game's seed: two runs with one seed must not look like repetitions to the server.
std::string NewGuid() {
  // One for each thread, since calls on a shared device would race.
  static thread_local std::random_device system;
  return GuidText({system(), system(), system(), system()});
}

std::string IsoText(Moment moment) {
  // Rounding down, not towards zero, keeps the rest between 0 and 9999999 for moments before 1970
  // too.
  const auto whole = floor<seconds>(moment);
  const DateTime t = Calendar::FromUtcMilliseconds(milliseconds(whole.time_since_epoch()).count(), false);
  return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:07}Z", t.year, t.month, t.day, t.hour, t.minute,
                     t.second, (moment - whole).count());
}

std::optional<Moment> FromIsoText(const std::string& text) {
  DateTime t;
  char decimals[8] = "";
  const int read = std::sscanf(text.c_str(), "%4d-%2d-%2dT%2d:%2d:%2d.%7[0-9]", &t.year, &t.month, &t.day,
                               &t.hour, &t.minute, &t.second, decimals);
  if (read < 6 || !text.ends_with('Z')) return {};
  // Padded on the right: ".5" becomes 5000000 ticks, half a second, and no decimals become 0.
  return Moment(milliseconds(Calendar::ToUtcMilliseconds(t, false))) +
         Ticks(std::stoi(fmt::format("{:0<7}", decimals)));
}

std::strong_ordering EventsBatchRelationalComparer::Compare(const Batch& x, const Batch& y) {
  if (!x || !y) return bool(x) <=> bool(y);
  // Relies on Normal standing before High in the enum.
  return std::tie(x->Priority, x->DateTime) <=> std::tie(y->Priority, y->DateTime);
}

}  // namespace eventstream
