#include "data/PlokPlayerProgress.h"

#include "data/PlokUserProgressDataHolder.h"

namespace K = PlokUserProgressKeys;

PlokUserProgressDataHolder::PlokUserProgressDataHolder() {
  auto attribute = [](const char* key, const char* file) {
    return ClientServerDataAttribute{.Key = key, .Folder = "UserProgress", .Filename = file};
  };
  Add<PlokMap>(attribute(K::Map, "Map"));
  Add<PlokLevels>(attribute(K::Levels, "Levels"));
  Add<ChaseEventsStoredData>(attribute(K::Chase, "Chase"));
  Add<DashEventsStoredData>(attribute(K::Dash, "Dash"));
  Add<Inventory>(attribute(K::Inventory, "Inventory"));
}

// ---- The facade

struct PlokPlayerProgress::Access {
  std::shared_ptr<IUserProgressDataHolder> holder;
  IUserProgressDataHolder* Holder() {
    if (!holder) holder = ServiceLocator::Find<IUserProgressDataHolder>();
    return holder.get();
  }
  std::unique_ptr<PlokUserProgressDataHolder> shipped;  // serves until there is a holder
};

PlokPlayerProgress::PlokPlayerProgress() : access(std::make_unique<Access>()) {}
PlokPlayerProgress::~PlokPlayerProgress() = default;

IUserProgressDataHolder& PlokPlayerProgress::Holder() {
  if (auto* holder = access->Holder()) {
    access->shipped.reset();
    return *holder;
  }
  if (!access->shipped) {
    access->shipped = std::make_unique<PlokUserProgressDataHolder>();
    for (auto& each : access->shipped->GetAllKeys())
      access->shipped->LoadFromResources(*access->shipped->GetMember(each));
  }
  return *access->shipped;
}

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
  if (auto* holder = access->Holder()) holder->Save({key});
}

IPromise<std::vector<std::pair<std::string, PlokMap>>> PlokPlayerProgress::GetFiendsMapProgress(
    std::vector<std::string> friendsID) {
  return Holder().GetFriendsData<PlokMap>(K::Map, std::move(friendsID));
}
