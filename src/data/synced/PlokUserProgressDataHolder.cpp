#include "data/synced/PlokUserProgressDataHolder.h"

#include "data/PlokPlayerProgress.h"
#include "data/records/ChaseEvents.h"
#include "data/records/DashEvents.h"
#include "data/records/Inventory.h"
#include "data/records/PlokLevels.h"
#include "data/records/PlokMap.h"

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

// A new account's goods were never merged. Without this mark they would pass for those of a new installation,
// and the next merge would bring back what was spent since the last save that got through.
void PlokUserProgressDataHolder::OnAccepted(IMemberInfoDecorator& member) {
  auto* goods = dynamic_cast<BindableMemberInfoDecorator<Inventory>*>(&member);
  if (!goods || goods->property->StoredVersion != 0) return;
  goods->property->StoredVersion = member.Version;
  member.IsDirty = true;
  StoreData(member);
}
