#include "map/MapSection.h"

#include "data/GameState.h"
#include "data/Level.h"
#include "data/PlayerPrefsManager.h"
#include "engine/Graphic.h"
#include "engine/Tween.h"
#include "level/TabDoor.h"
#include "map/Map.h"
#include "map/MapLevel.h"

static const Register<MapSection> type;

static constexpr int LevelsPerMonument = 5;

void MapSection::Bind(Fields& f) {
  f("doorRt", doorRt)("sky", sky)("levelPrefab", levelPrefab)("spots", spots)("monument", monument);
  f("background", background)("OpenDoor", &MapSection::OpenDoor);
}

void MapSection::Init(Section& data) {
  section = &data;
  data.mapSection = *this;
  for (std::size_t i = 0; i < std::min(spots.size(), data.levelList.size()); i++) {
    auto spot = spots[i];
    auto node = Instantiate(levelPrefab, Owner());
    if (!spot || !node) continue;
    node->position = spot->position;
    node->SetBehind(spot);
    node->name = "Level" + std::to_string(data.levelList[i]->num);
    if (auto level = node->Get<MapLevel>()) level->Init(data.levelList[i]);
    Destroy(spot);
  }
  ShowMonuments();
  // Every land not yet passed keeps its sky; the one just finished does so until its bonus level was played.
  auto& game = mainState;
  const int passed = game.worldLevelId / LevelsPerSection, won = game.worldLevelId - 1;
  const bool waits =
      won == game.openSkyDoorBonusLevelId || won == PlayerPrefsManager::state.gameOnBonusLevelId;
  if (data.num < passed || (data.num == passed && !waits))
    RemoveSky();
  else if (Map::Instance)
    Map::Instance->stillHasASkyDoor = true;
}

void MapSection::ShowMonuments() {
  const int won = mainState.worldLevelId - section->id * LevelsPerSection;
  for (std::size_t i = 0; i < monument.size(); i++)
    if (monument[i]) monument[i]->fill = Clamp01(float(won - int(i) * LevelsPerMonument) / LevelsPerMonument);
}

void MapSection::RemoveSky() {
  for (auto& part : {sky, doorRt})
    if (part) Destroy(part);
}

void MapSection::OpenDoor() {
  if (Map::Instance && Map::Instance->dragActive && TabDoor::Instance) TabDoor::Instance->Open(0);
}

void MapSection::OpenSky() {
  for (auto& part : {sky, doorRt})
    if (part) Tween(part).Move(part->position + Vec2(0, 9), 1.4f, Ease::IN_QUAD).With().Fade(0, 1.4f);
  Tween(Owner()).Wait(1.5f).Then({*this, &MapSection::RemoveSky});
}
