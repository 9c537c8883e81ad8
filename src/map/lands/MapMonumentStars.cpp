#include "map/lands/MapMonumentStars.h"

#include "data/DataManager.h"
#include "data/FullChests.h"
#include "data/Level.h"
#include "data/state/ProgressState.h"
#include "fx/AtlasGUI2.h"
#include "fx/FxDisappear.h"
#include "fx/FxWobble.h"
#include "fx/GeneralFx.h"
#include "fx/IdleHops.h"
#include "fx/Sounds.h"
#include "level/Plokie.h"
#include "map/Map.h"
#include "map/MapGUI.h"
#include "map/PlokpediaMapFlyingCard.h"
#include "map/lands/MapMonument.h"

static const Register<MapMonumentStars> type;

static auto& sprites = AtlasGUI2::state;

void MapMonumentStars::Bind(Fields& f) {
  f("haloOb", haloOb)("chestOb", chestOb)("haloReadyOb", haloReadyOb)("chestReadyOb", chestReadyOb);
  f("chestIm", chestIm)("chestReadyIm", chestReadyIm)("starsRemainingIm", starsRemainingIm);
  f("bounceMapMonumentChest", bounceMapMonumentChest)("OnClick", &MapMonumentStars::OnClick);
}

void MapMonumentStars::OnCreate() { ShowReady(false); }

void MapMonumentStars::OnStart() {
  bounceMapMonumentChest->waitsForBreeze = !haloReadyOb->ActiveSelf();
  bounceMapMonumentChest->Init();
}

void MapMonumentStars::ShowReady(bool ready) {
  for (auto& collecting : {haloOb, chestOb}) collecting->SetActive(!ready);
  for (auto& full : {haloReadyOb, chestReadyOb}) full->SetActive(ready);
}

// One that waits may be another player's, who had come equally far.
bool MapMonumentStars::IsFull() const {
  const int monument = mapMonument->monumentId;
  return FullChests::IsFull(monument) && DataManager::Instance()->HasAllStars(monument);
}

void MapMonumentStars::ShowStarCounter(int stars) {
  starsRemainingIm->sprite = AtlasGUI2::GetChestSpriteNo(std::clamp(StarsPerMonument - stars, 0, 9));
  if (stars < StarsPerMonument) return;
  if (!IsFull()) return Destroy(Owner());
  ShowReady(true);
  CloseChest();
  bounceMapMonumentChest->waitsForBreeze = false;
}

void MapMonumentStars::HoldTheMap() {
  holdsTheMap = true;
  StartRoutine(AskForATap());
}

// The map can't be dragged until then, so the chest must be in sight.
Routine MapMonumentStars::AskForATap() {
  co_await Until([this] { return haloReadyOb->ActiveSelf(); });  // the last star is in the air
  co_await Map::Instance->BringIntoView(chestReadyOb);
  if (IsFull() && progressState.worldLevelId <= LevelsPerMonument && Plokie::Instance) {
    Plokie::Instance->newBubble("MONUMENT_COINS", true, false, PlokieState::NONE);
    Plokie::Instance->newHand(chestReadyOb->WorldPosition() + Vec2(0, 0.45f), -30, 0, true);
  }
  while (IsFull()) {  // the window may be resized meanwhile
    co_await Map::Instance->BringIntoView(chestReadyOb);
    co_await Seconds(1);
  }
}

void MapMonumentStars::OpenChest() {
  chestIm->sprite = chestReadyIm->sprite = sprites.sprMonumentChestOpen;
  bounceMapMonumentChest->Reset();
}

void MapMonumentStars::CloseChest() {
  chestIm->sprite = chestReadyIm->sprite = sprites.sprMonumentChestClosed;
  bounceMapMonumentChest->Init();
}

void MapMonumentStars::AddNewStar() {
  const Vec2 place = chestOb->WorldPosition() + Vec2(0, 0.4f);
  GeneralFx::Wave(Owner(), place, {}, sprites.sprHaloBlast, 0.5f, 1.5f, 5);
  GeneralFx::RazireStars(Owner(), place, {}, sprites.sprStarWhite, 2, 0.3f, 0.25f, 1, 0.5f, true);
  if (Sounds::Instance) Sounds::Instance->Play_Coin_Count();
  mapMonument->AddFlyingStar();
}

// The full chest takes its tap while the map takes no other.
void MapMonumentStars::OnClick() {
  if (haloReadyOb->ActiveSelf()) {
    if (FullChests::Empty(mapMonument->monumentId)) StartRoutine(Reward());
  } else if (Map::Instance->ValidClick()) {
    FxWobble::Refuse(chestOb);
    mapMonument->blinkLevels();
  }
}

Routine MapMonumentStars::Reward() {
  if (Sounds::Instance) Sounds::Instance->Play_Click_General();
  if (Plokie::Instance) Plokie::Instance->Close();
  OpenChest();
  const Vec2 lid = chestReadyOb->WorldPosition() + Vec2(0, 0.3f);
  GeneralFx::Wave(Owner(), lid, {}, sprites.sprSunrays, 1, 2, 4);
  Map::Instance->FlyingCoins(lid, 0, true);
  co_await Seconds(0.5f);

  auto card = InstantiateAt(Map::Instance->cardPrefab, lid, MapGUI::Instance->Owner());
  card->Get<PlokpediaMapFlyingCard>()->Open(mapMonument->monumentId);
  co_await Seconds(2);
  Owner()->Add<FxDisappear>()->Init();
  if (holdsTheMap) Map::Instance->ShowPointer();
}
