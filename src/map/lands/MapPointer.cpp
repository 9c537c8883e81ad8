#include "map/lands/MapPointer.h"

#include "data/DataManager.h"
#include "data/state/LevelState.h"
#include "fx/EndlessFx.h"
#include "fx/Sounds.h"
#include "map/Map.h"
#include "map/MapLevel.h"
#include "map/MapSection.h"
#include "map/lands/LandFx.h"
#include "shell/IQueueManager.h"
#include "social/IFacebookManager.h"

static const Register<MapPointer> type;

static constexpr float OverAnEmptyBase = 0.25f;  // as OverLevel

static void MoveSkyAway(const Section* section) {
  if (section && section->mapSection && section->mapSection->skyMoveInOut)
    section->mapSection->skyMoveInOut->Close(0);
}

void MapPointer::Bind(Fields& f) { f("faceIm", faceIm); }

void MapPointer::OnCreate() {
  Effect::OnCreate();
  SetScale(0);
}

void MapPointer::Init(const std::shared_ptr<UserProfile>& profile, std::shared_ptr<Level> from,
                      std::shared_ptr<Level> to) {
  levelA = std::move(from);
  levelB = std::move(to);
  LazySLV<IFacebookManager>()->LoadFacebookUserImage(profile, faceIm);
  StartRoutine(CheckOpenSky());
}

Routine MapPointer::CheckOpenSky() {
  if (levelB && std::exchange(levelState.openSkyDoorBonusLevelId, 0) > 0)
    co_await OpenSky();
  else
    co_await Seconds(0.5f);
  co_await ShowPointer(bool(levelB));
}

// ---- The marker

// As a position of its own, which stays right while the map moves.
Vec2 MapPointer::Over(const Level& level, float height) const {
  if (!level.mapLevel) return rt->LocalPosition();
  return rt->Parent()->WorldToLocal(level.mapLevel->Owner()->WorldPosition()) + Vec2(0, height);
}

Routine MapPointer::ShowPointer(bool andAdvance) {
  rt->SetLocalPosition(Over(*levelA, andAdvance ? OverAnEmptyBase : OverLevel));
  co_await Land(true);
  if (andAdvance) {
    co_await Hop();
    co_await Land(false);
  }
  ShowPointerEnding();
}

// A little jump on the spot, and a wobble that dies down.
Routine MapPointer::Land(bool grow) {
  const Vec2 pos = rt->position;
  for (float angle = 0; angle < 180;) {
    angle = std::min(180.0f, angle + Time::Delta() * 500);
    const float b = Sin(angle);
    rt->position = pos + Vec2(0, 0.5f * b);
    rt->scale = Vec2(1 - 0.15f * b, 1 + 0.15f * b) * (grow && angle < 90 ? b : 1);
    co_await NextFrame();
  }
  rt->position = pos;
  for (float radius = 0.2f, angle = 0; radius > 0; radius -= Time::Delta()) {
    angle += Time::Delta() * 2000;
    rt->scale = {1 + Sin(angle) * radius, 1 + Cos(angle) * radius * 0.5f};
    co_await NextFrame();
  }
  SetScale(1);
}

Routine MapPointer::Hop() {
  const Vec2 posA = rt->LocalPosition(), posB = Over(*levelB, OverLevel);
  for (float lerp = 0; lerp < 1;) {
    lerp = std::min(1.0f, lerp + Time::Delta());
    rt->SetLocalPosition(Lerp(posA, posB, Smooth(lerp)) + Vec2(0, 0.2f * Sin(lerp * 180)));
    Map::Instance->Follow(*rt);
    co_await NextFrame();
  }
}

void MapPointer::ShowPointerEnding() {
  auto node = (levelB ? levelB : levelA)->mapLevel;
  if (levelB) {
    Map::Instance->dragDistance = 0;
    if (node) node->AnimateLevelBase();
    if (Sounds::Instance) Sounds::Instance->Play_Map_level_Unlock();
    if (levelB == DataManager::Instance()->PlayersPlace()) {  // or another player has come meanwhile
      levelState.currentLevel = levelB;
      queue->AddLevelInfoPlayToQueue();
    }
  }
  if (node) node->CreateHalo();
  auto swing = rt->Add<FxSwing>();
  swing->Init(true, false, 0.1f, 200);
  swing->waitsForBreeze = true;
  Map::Instance->ActiveDragAndShowQueue();
}

// ---- The way into the next land

Routine MapPointer::OpenSky() {
  co_await Seconds(0.25f);
  Map::Instance->FlyingCoins({}, 0);
  co_await Seconds(1.25f);
  MoveSkyAway(levelA->section);
  co_await Seconds(0.2f);
  if (Sounds::Instance) Sounds::Instance->Play_Map_Open_Door();
  co_await Seconds(1);
  Map::Instance->SetMapContainerVisibleHeight(levelB->section->num);
  co_await Map::Instance->AutoDrag(true);
  co_await Seconds(0.1f);
  co_await Map::Instance->AutoDrag(false);
  co_await Seconds(0.5f);
}

void MapPointer::OpenSkyLastSection() { StartRoutine(OpenLastSky()); }

Routine MapPointer::OpenLastSky() {
  co_await Seconds(1);
  if (std::exchange(levelState.openSkyDoorBonusLevelId, 0) > 0) Map::Instance->FlyingCoins({}, 0);
  co_await Seconds(1);
  if (Sounds::Instance) Sounds::Instance->Play_Map_Open_Door();
  MoveSkyAway(DataManager::Instance()->sectionList.back().get());
  co_await Seconds(2);
  queue->AddToQueue(QueueTab::WALL_NOTE, false);
  Map::Instance->ActiveDragAndShowQueue();
  co_await Seconds(0.25f);
  if (Sounds::Instance) Sounds::Instance->Play_Score_Reward_Tada();
}
