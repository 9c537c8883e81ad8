#include "map/MapPointer.h"

#include "data/DataManager.h"
#include "data/GameState.h"
#include "engine/Tween.h"
#include "fx/FxBounce.h"
#include "fx/Sounds.h"
#include "map/Map.h"
#include "map/MapLevel.h"
#include "map/MapSection.h"
#include "shell/IQueueManager.h"

static const Register<MapPointer> type;

static constexpr float OverBase = 0.25f, OverBox = 0.8f;  // units of the map

void MapPointer::Init(std::shared_ptr<Level> from, std::shared_ptr<Level> to) {
  levelA = std::move(from);
  levelB = std::move(to);
  StartRoutine(Travel());
}

Vec2 MapPointer::Over(const Level& level) const {
  const bool emptied = levelB && &level == levelA.get();
  auto node = level.mapLevel;
  return (node ? node->Owner()->WorldPosition() : Vec2()) +
         Vec2(0, (emptied ? OverBase : OverBox) * Map::Instance->scaleMapContainer);
}

Routine MapPointer::Travel() {
  auto& door = mainState.openSkyDoorBonusLevelId;
  if (levelB && door > 0) {
    door = 0;
    co_await Seconds(0.25f);
    co_await OpenSky(levelB->section ? levelB->section->num : 0);
  } else {
    co_await Seconds(0.5f);
  }
  auto rt = Owner();
  rt->SetWorldPosition(Over(*levelA));
  Tween(rt).Scale({1, 1}, 0.35f, Ease::OUT_BACK);
  co_await Seconds(0.5f);
  if (levelB && levelB->mapLevel) {
    if (Sounds::Instance) Sounds::Instance->Play_Map_Brickjump_Start();
    Tween(rt).Jump(Over(*levelB), 1, 0.8f).Scale({1.2f, 0.8f}, 0.08f).Scale({1, 1}, 0.2f, Ease::OUT_BACK);
    co_await Seconds(0.9f);
    if (Sounds::Instance) Sounds::Instance->Play_Map_Brickjump_End();
  }
  Arrive();
}

void MapPointer::Arrive() {
  if (levelB) {
    mainState.currentLevel = levelB;
    if (levelB->mapLevel) levelB->mapLevel->AnimateLevelBase();
    if (Sounds::Instance) Sounds::Instance->Play_Map_level_Unlock();
  }
  if (auto& here = levelB ? levelB : levelA; here->mapLevel) here->mapLevel->CreateHalo();
  if (levelB) queue->AddLevelInfoPlayToQueue();
  Map::Instance->ActiveDragAndShowQueue();
}

// ---- The way into the next land

Routine MapPointer::OpenSky(int showSections) {
  auto map = Ref<Map>(Map::Instance);
  if (levelA->section && levelA->section->mapSection) levelA->section->mapSection->OpenSky();
  co_await Seconds(0.2f);
  if (Sounds::Instance) Sounds::Instance->Play_Map_Open_Door();
  co_await Seconds(1);
  if (!showSections) co_return;
  map->SetMapContainerVisibleHeight(showSections);
  co_await map->AutoDrag(true);
  co_await Seconds(0.1f);
  co_await map->AutoDrag(false);
  co_await Seconds(0.5f);
}

void MapPointer::OpenSkyLastSection() { StartRoutine(OpenLastSky()); }

Routine MapPointer::OpenLastSky() {
  mainState.openSkyDoorBonusLevelId = 0;
  auto& sections = DataManager::Instance()->sectionList;
  if (!sections.empty() && sections.back()->mapSection) sections.back()->mapSection->OpenSky();
  if (Sounds::Instance) Sounds::Instance->Play_Map_Open_Door();
  co_await Seconds(1.5f);
  Map::Instance->stillHasASkyDoor = false;
  queue->AddToQueue(QueueTab::WALL_NOTE, false);
  Map::Instance->ActiveDragAndShowQueue();
}
