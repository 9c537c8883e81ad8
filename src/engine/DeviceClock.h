// The device's clock can be set, be wrong, and travel. For who counts time that nobody may take away or give by
// that, the machine also counts its seconds, evenly and in its sleep too.
#pragma once

#include <cstdint>
#include <string>

namespace DeviceClock {

double Steady();            // the machine's seconds
std::string SteadySince();  // names its start, from which they count

// For tests, with a stepped calendar. They outlast a restart; a new Driver begins without.
void PretendError(std::int64_t seconds);  // the clock shows so much more than has passed
void PretendJourney(int minutes);         // local time is so far ahead of the options'

}  // namespace DeviceClock
