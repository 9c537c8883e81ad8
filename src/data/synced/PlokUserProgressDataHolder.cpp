#include "data/synced/PlokUserProgressDataHolder.h"

#include "data/PlokPlayerProgress.h"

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
