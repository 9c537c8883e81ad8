#include "events/EventTime.h"

#include "fx/Texts.h"
#include "hosted/GameSparksExtensionMethods.h"

std::string EventTimeText(float seconds) {
  constexpr std::int64_t Hour = 3600, Day = 24 * Hour;
  const auto left = std::int64_t(seconds);
  if (left < 100 * Hour) return GameSparksExtensionMethods::ToHMSFormat(left);
  std::string text = Texts::GetText("DAYS_LEFT");
  if (const auto at = text.find("XXX"); at != text.npos) text.replace(at, 3, std::to_string(left / Day));
  return text;
}
