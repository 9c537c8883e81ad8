#include "data/PlokPlayerProgress.h"

#include "data/records/Records.h"
#include "data/synced/HolderAccess.h"
#include "data/synced/PlokUserProgressDataHolder.h"

namespace K = PlokUserProgressKeys;

struct PlokPlayerProgress::Access : HolderAccess<IUserProgressDataHolder, PlokUserProgressDataHolder> {};

PlokPlayerProgress::PlokPlayerProgress() : access(std::make_unique<Access>()) {}
PlokPlayerProgress::~PlokPlayerProgress() = default;

IUserProgressDataHolder& PlokPlayerProgress::Holder() { return access->Holder(); }

template <class T>
BindableProperty<T>& PlokPlayerProgress::Get(const char* key) {
  return *Holder().GetData<T>(key);
}

BindableProperty<PlokMap>& PlokPlayerProgress::Map() { return Get<PlokMap>(K::Map); }
BindableProperty<PlokLevels>& PlokPlayerProgress::Levels() { return Get<PlokLevels>(K::Levels); }
BindableProperty<ChaseEventsStoredData>& PlokPlayerProgress::ChaseEventsData() {
  return Get<ChaseEventsStoredData>(K::Chase);
}
BindableProperty<DashEventsStoredData>& PlokPlayerProgress::DashEventsData() {
  return Get<DashEventsStoredData>(K::Dash);
}
BindableProperty<Inventory>& PlokPlayerProgress::Inventory() { return Get<::Inventory>(K::Inventory); }

Event<ClientServerDataState, const std::vector<std::string>&>& PlokPlayerProgress::OnSwitchUserDataUpdate() {
  return Holder().OnSwitchUserDataUpdate;
}

void PlokPlayerProgress::Save(const std::string& key) {
  if (auto* holder = access->Registered()) holder->Save({key});
}

IPromise<std::vector<std::pair<std::string, PlokMap>>> PlokPlayerProgress::GetFiendsMapProgress(
    std::vector<std::string> friendsID) {
  return Holder().GetFriendsData<PlokMap>(K::Map, std::move(friendsID));
}
