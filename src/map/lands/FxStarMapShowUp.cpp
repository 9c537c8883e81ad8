#include "map/lands/FxStarMapShowUp.h"

#include "events/IStarTournamentManager.h"
#include "events/UITournamentButton.h"
#include "fx/AtlasGUI2.h"
#include "fx/Prefabs.h"
#include "fx/Sounds.h"
#include "map/FxStarMapMoveToTournament.h"
#include "map/MapGUI.h"
#include "map/lands/MapMonument.h"
#include "map/lands/MapMonumentStars.h"

static const Register<FxStarMapShowUp> showUpType;
static const Register<FxStarMapMoveToMonumentChest> chestType;

static bool TournamentTakesStars() {
  using enum StarTournamentState;
  if (!MapGUI::Instance || !MapGUI::Instance->ShowsTournament()) return false;
  const auto state = LazySLV<IStarTournamentManager>()->StarTournamentState();
  return state != Finished && state != Claim && state != Claimed;
}

void FxStarMapShowUp::Init(Ref<MapMonument> monument) {
  SetScale(0);
  if (monument && monument->monumentOb->ActiveSelf())
    CopyInto(monument->Owner()->Parent())->Add<FxStarMapMoveToMonumentChest>()->Init(monument);
  if (TournamentTakesStars())
    CopyInto(MapGUI::Instance->Owner())->Add<FxStarMapMoveToTournament>()->Init();
  else if (Sounds::Instance)
    Sounds::Instance->Play_Game_Win_Star(0);
}

Ref<SceneObject> FxStarMapShowUp::CopyInto(Ref<SceneObject> parent) const {
  auto copy = Prefabs::CreatePrefabAt(parent, rt->WorldPosition(), {}, AtlasGUI2::state.sprStarLevel);
  copy->angle = rt->angle;
  copy->scale = {};
  return copy;
}

void FxStarMapShowUp::OnUpdate() {
  lerp = std::min(lerp + 5 * Time::Delta(), 1.0f);
  SetScale(lerp + Sin(angle * (1 - lerp)) * scale);
  if (lerp >= 1) RemoveSelf();
}

// ---- To the chest

void FxStarMapMoveToMonumentChest::setup() {
  pI = rt->WorldPosition();
  aI = rt->angle;
  auto counter = map_monument ? map_monument->mapMonumentStars : nullptr;
  if (!counter || !counter->chestOb) return;
  pF = counter->chestOb->WorldPosition() + Vec2(0, 0.4f);
  _valid = true;
}

void FxStarMapMoveToMonumentChest::OnUpdate() {
  SanityCheck();
  lerp = std::min(1.0f, lerp + Time::Delta() * inc);
  inc *= 1 + 3 * Time::Delta();
  if (_valid) {
    rt->SetWorldPosition(Lerp(pI, pF, lerp * lerp) + Vec2(0, 3 * Sin(lerp * 180)));
    SetScale(0.4f + 0.6f * (0.5f - std::abs(lerp - 0.5f)));
    rt->angle = aI * lerp;
  }
  if (lerp < 1) return;
  if (map_monument && map_monument->mapMonumentStars) map_monument->mapMonumentStars->AddNewStar();
  DestroyElement();
}
