#include "data/PlokConfigurations.h"

#include "data/records/Records.h"
#include "data/synced/HolderAccess.h"
#include "data/synced/PlokConfigurationDataHodler.h"

namespace K = PlokConfigurationKeys;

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
