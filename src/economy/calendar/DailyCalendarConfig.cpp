#include "economy/calendar/DailyCalendarConfig.h"

#include "data/Journal.h"
#include "data/PlokConfigurations.h"
#include "data/Wallet.h"
#include "data/records/DailyCalendarJson.h"
#include "engine/Files.h"
#include "framework/Json.h"
#include "framework/StringExtensions.h"
#include "shell/MainManager.h"

using StringExtensions::SameIgnoringCase;

namespace {

constexpr int DefaultCatchUpCost = 10;

const DailyCalendarJson& OfTheServer() { return *MainManager::configurations().DailyCalendar(); }

// The file's names are read in any letter case.
JsonValue WithOwnSpelling(const JsonValue& value) {
  static constexpr std::string_view names[] = {
      "maxCatchUpCount", "days",  "versionData", "segmentId",    "day",     "catchUpCost", "adEnabled",
      "prizes",          "skuId", "prizeType",   "prizeClaimed", "SkuData", "amount"};
  if (!value.IsArray() && !value.IsObject()) return value;
  JsonValue spelled = value.IsArray() ? JsonValue::Array() : JsonValue::Object();
  for (auto& item : value.Items()) spelled.Add(WithOwnSpelling(item));
  for (auto& [key, member] : value.Members())
    for (auto name : names)
      if (SameIgnoringCase(key, name)) spelled.Set(name, WithOwnSpelling(member));
  return spelled;
}

// The amounts of a day that was taken don't matter any more, and a film may have doubled them.
bool SamePrizes(const CalendarDay& day, const CalendarDay& offered) {
  const bool taken = std::ranges::any_of(day.prizes, &CalendarPrizes::prizeClaimed);
  return std::ranges::equal(day.prizes, offered.prizes, [taken](auto& a, auto& b) {
    return a.skuId == b.skuId && (taken || a.SkuData == b.SkuData);
  });
}

// The day with that number; the one at the same place where several have it.
CalendarDay* FindDay(std::vector<CalendarDay>& days, int number, std::size_t place) {
  if (place < days.size() && days[place].day == number) return &days[place];
  auto found = std::ranges::find(days, number, &CalendarDay::day);
  return found == days.end() ? nullptr : &*found;
}

}  // namespace

bool DayRewardType::Is(const CalendarPrizes& prize, std::string_view type) {
  return SameIgnoringCase(prize.prizeType, type);
}

std::string_view DayRewardType::Of(const CalendarDay& day) {
  for (auto type : {MysteryBox, Special})
    for (auto& prize : day.prizes)
      if (Is(prize, type)) return type;
  return Standard;
}

DailyCalendarConfig::DailyCalendarConfig()
    : ConfigFileLocation(Files::DataFolder() + "/Rewards2Current.json") {
  if (!Load()) SetDailyCalendarToCurrent();
}

bool DailyCalendarConfig::Load() {
  auto text = Files::Read(ConfigFileLocation);
  if (!text) return false;
  DailyCalendarJson stored;
  if (!FromJson(WithOwnSpelling(JsonValue::Parse(*text)), stored) || !ValidateCalendar(stored)) {
    Files::KeepAside(ConfigFileLocation);
    return false;
  }
  _current = std::move(stored);
  return true;
}

void DailyCalendarConfig::SaveCurrentJson() {
  JsonValue document = JsonValue::Parse(ToJson(_current));
  document.Remove("segmentId");
  Journal::Write(ConfigFileLocation, document.Write());
}

bool DailyCalendarConfig::ValidateCalendar(DailyCalendarJson& calendar) {
  if (calendar.days.size() < 2) return false;
  for (auto& day : calendar.days) {
    if (day.day < 0 || day.prizes.empty()) return false;
    if (day.catchUpCost < 1) day.catchUpCost = DefaultCatchUpCost;
    for (auto& prize : day.prizes) {
      if (!Wallet::Find(Sku(prize.skuId)) || !prize.SkuData) return false;
      if (prize.prizeType.empty()) prize.prizeType = DayRewardType::Standard;
      prize.SkuData->amount = std::max(prize.SkuData->amount, 1);
    }
  }
  auto& days = calendar.days;  // days with equal numbers keep their order
  for (auto day = days.begin(); day != days.end(); ++day)
    std::rotate(std::ranges::upper_bound(days.begin(), day, day->day, {}, &CalendarDay::day), day, day + 1);
  return true;
}

int DailyCalendarConfig::maxCatchUpCount() const { return OfTheServer().maxCatchUpCount; }

void DailyCalendarConfig::SetDailyCalendarToCurrent() {
  DailyCalendarJson offered = OfTheServer();
  if (ValidateCalendar(offered)) _current = std::move(offered);
}

std::vector<CalendarDay> DailyCalendarConfig::GetCurrentCalendarRewards() {
  if (_current.days.empty()) SetDailyCalendarToCurrent();
  AddNewDaysToCalendar();
  return _current.days;
}

void DailyCalendarConfig::AddNewDaysToCalendar() {
  DailyCalendarJson longer = OfTheServer();
  if (longer.days.size() <= _current.days.size() || !ValidateCalendar(longer)) return;
  for (std::size_t i = 0; i < _current.days.size(); i++) {
    const CalendarDay& day = _current.days[i];
    CalendarDay* same = FindDay(longer.days, day.day, i);
    if (!same || !SamePrizes(day, *same)) return;
    for (std::size_t p = 0; p < day.prizes.size(); p++)
      if (day.prizes[p].prizeClaimed) same->prizes[p] = day.prizes[p];
  }
  longer.maxCatchUpCount = std::max(longer.maxCatchUpCount, _current.maxCatchUpCount);
  _current = std::move(longer);
  SaveCurrentJson();
}

void DailyCalendarConfig::SetPrizeClaimed(const CalendarDay& day) {
  auto found = std::ranges::find(_current.days, day.day, &CalendarDay::day);
  if (found != _current.days.end()) found->prizes = day.prizes;
}
