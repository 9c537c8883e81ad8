#include "data/synced/PlokConfigurationDataHodler.h"

#include "data/PlokConfigurations.h"
#include "data/records/Records.h"
#include "framework/HybridDebug.h"

namespace K = PlokConfigurationKeys;

template <class T>
void PlokConfigurationDataHodler::AddSettings(const char* key, const char* file, std::int64_t format) {
  Add<T>({.Key = key, .Folder = "Config", .Filename = file, .VersionData = format});
}

PlokConfigurationDataHodler::PlokConfigurationDataHodler() {
  AddSettings<GameSettingsConfig>(K::GameSettings, "GameSettings");
  AddSettings<ChaseEventsData>(K::ChaseEvent, "ChaseEvent", 1);
  AddSettings<DashEventsData>(K::DashEvent, "DashEvent", 1);
  AddSettings<SoftCurrencies>(K::SoftCurrencies, "SoftCurrencies");
  AddSettings<FeatureFlags>(K::FeatureFlags, "FeatureFlags");
  AddSettings<MatchStreakJson>(K::MatchStreak, "MatchStreak");
  AddSettings<DailyRewards>(K::Rewards, "Rewards");
  AddSettings<HintSystemJson>(K::HintSystem, "HintSystem");
  AddSettings<DoorOffer>(K::DoorOffer, "DoorOffer");
  AddSettings<WildBrick>(K::WildBrick, "WildBrick");
  AddSettings<EnergySystem>(K::EnergySystem, "EnergySystem");
  AddSettings<DailyCalendarJson>(K::Rewards2, "Rewards2");
  AddSettings<EGPSettings>(K::EGPSettings, "EGPSettings");
  AddSettings<ShopRewardJson>(K::ShopReward, "ShopReward");
  AddSettings<StarTournamentJson>(K::StarTournament, "StarTournament");
  AddSettings<PiggyBank>(K::PiggyBank, "PiggyBank");
}

void PlokConfigurationDataHodler::LoadImmediatelyDefaultConfiguration(std::string_view key) {
  auto* member = GetMember(key);
  if (!member) return;
  if (LoadFromResources(*member))
    HybridDebug::Log(
        DebugLogType::Warning,
        "Has been loaded the default data (key={}) from resource because the data were not consumable", key);
  else
    HybridDebug::Log(
        DebugLogType::Warning,
        "Not been able to load the default data (key={}) from resource. Check the resource at location {}",
        key, member->FileRelativePathNoExtension());
}

std::vector<std::int64_t> PlokConfigurationDataHodler::SegmentIds() const {
  // In the order that the statistics expect; the gifts of the store are no part of them.
  std::vector<std::int64_t> ids;
  auto add = [&](std::string_view key) {
    for (auto& member : _members)
      if (member->Key() == key && member->SegmentId()) ids.push_back(*member->SegmentId());
  };
  for (auto key : {K::GameSettings, K::ChaseEvent, K::DashEvent, K::SoftCurrencies, K::FeatureFlags,
                   K::MatchStreak, K::Rewards, K::HintSystem, K::DoorOffer, K::WildBrick, K::EnergySystem,
                   K::Rewards2, K::EGPSettings, K::PiggyBank, K::StarTournament})
    add(key);
  return ids;
}
