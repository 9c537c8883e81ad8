#include "data/PlokConfigurations.h"

#include "data/PlokConfigurationDataHodler.h"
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

// ---- The facade

struct PlokConfigurations::Access : HolderAccess<IConfigurationDataHolder, PlokConfigurationDataHodler> {
  std::map<std::string_view, void*> properties;  // of the registered holder, once they were found usable
};

PlokConfigurations::PlokConfigurations() : access(std::make_unique<Access>()) {}
PlokConfigurations::~PlokConfigurations() = default;

template <class T>
BindableProperty<T>& PlokConfigurations::Get(const char* key) {
  if (auto known = access->properties.find(key); known != access->properties.end())
    return *static_cast<BindableProperty<T>*>(known->second);
  IConfigurationDataHolder& holder = access->Holder();
  auto* property = holder.GetData<T>(key);
  if (!access->Registered()) return *property;  // the shipped ones go when there is a holder
  if (!property || !property->Value() || !property->Value()->IsConsumable())
    property = holder.GetDefaultData<T>(key);
  access->properties[key] = property;
  return *property;
}

BindableProperty<GameSettingsConfig>& PlokConfigurations::GameSettingsConfig() {
  return Get<::GameSettingsConfig>(K::GameSettings);
}
BindableProperty<ChaseEventsData>& PlokConfigurations::ChaseEvent() {
  return Get<ChaseEventsData>(K::ChaseEvent);
}
BindableProperty<DashEventsData>& PlokConfigurations::DashEvent() {
  return Get<DashEventsData>(K::DashEvent);
}
BindableProperty<SoftCurrencies>& PlokConfigurations::SoftCurrencies() {
  return Get<::SoftCurrencies>(K::SoftCurrencies);
}
BindableProperty<FeatureFlags>& PlokConfigurations::FeatureFlags() {
  return Get<::FeatureFlags>(K::FeatureFlags);
}
BindableProperty<DailyRewards>& PlokConfigurations::DailyRewards() { return Get<::DailyRewards>(K::Rewards); }
BindableProperty<MatchStreakJson>& PlokConfigurations::MatchStreak() {
  return Get<MatchStreakJson>(K::MatchStreak);
}
BindableProperty<WildBrick>& PlokConfigurations::WildBrick() { return Get<::WildBrick>(K::WildBrick); }
BindableProperty<HintSystemJson>& PlokConfigurations::HintSystem() {
  return Get<HintSystemJson>(K::HintSystem);
}
BindableProperty<DoorOffer>& PlokConfigurations::DoorOffer() { return Get<::DoorOffer>(K::DoorOffer); }
BindableProperty<EnergySystem>& PlokConfigurations::EnergySystem() {
  return Get<::EnergySystem>(K::EnergySystem);
}
BindableProperty<DailyCalendarJson>& PlokConfigurations::DailyCalendar() {
  return Get<DailyCalendarJson>(K::Rewards2);
}
BindableProperty<EGPSettings>& PlokConfigurations::EGPSettings() {
  return Get<::EGPSettings>(K::EGPSettings);
}
BindableProperty<ShopRewardJson>& PlokConfigurations::ShopReward() {
  return Get<ShopRewardJson>(K::ShopReward);
}
BindableProperty<StarTournamentJson>& PlokConfigurations::StarTournament() {
  return Get<StarTournamentJson>(K::StarTournament);
}
BindableProperty<PiggyBank>& PlokConfigurations::PiggyBank() { return Get<::PiggyBank>(K::PiggyBank); }

IPromise<std::vector<std::string>> PlokConfigurations::Update(std::vector<std::string> keys) {
  auto* holder = access->Registered();
  return holder ? holder->Update(std::move(keys)) : NewPromise<std::vector<std::string>>();
}
