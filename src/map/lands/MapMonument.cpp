#include "map/lands/MapMonument.h"

#include "data/Level.h"
#include "data/state/LooksState.h"
#include "data/state/ProgressState.h"
#include "engine/Resources.h"
#include "engine/Tween.h"
#include "fx/Breeze.h"
#include "fx/FxWobble.h"
#include "fx/Sounds.h"
#include "level/Plokie.h"
#include "map/Map.h"
#include "map/MapLevel.h"
#include "map/MapSection.h"
#include "map/Plokpedia.h"
#include "map/lands/LandFx.h"
#include "map/lands/MapMonumentChest.h"
#include "map/lands/MapMonumentStars.h"

static const Register<MapMonument> type;

static Routine Shake(float strength, int times) {
  for (; times > 0; times--) {
    looksState.shakeCamera = strength;
    co_await Seconds(0.1f);
  }
}

void MapMonument::Bind(Fields& f) {
  f("monumentOb", monumentOb)("planOb", planOb)("OnClick", &MapMonument::OnClick);
}

void MapMonument::Init(int positionOnSection) {
  auto mapSection = Owner()->GetInParents<MapSection>();
  auto& section = *mapSection->section;
  monumentId = positionOnSection + MonumentsPerSection * (section.num - 1);
  for (auto& level : section.levelList)
    if (level->mapLevel && level->mapLevel->mapMonument.Get() == this) levels.push_back(level->mapLevel);

  if (parts >= LevelsPerMonument) {
    ShowMonument(false);
    return ShowMonumentStars();
  }
  mapMonumentChest = Instantiate(mapSection->chestT, Owner())->Get<MapMonumentChest>();
  ShowPlan();
  if (levels.empty() || levels.front()->level->num < progressState.worldLevelNum)
    mapMonumentChest->ShowOpen(parts, false);
  else
    mapMonumentChest->ShowClosed();
}

// The figure without its life, as a shadow of what is to come.
void MapMonument::ShowPlan() {
  auto figure = Plokpedia::CreateFigure(monumentId, planOb);
  if (!figure) return;
  for (auto& gust : figure->GetAllInChildren<FxGust>(true)) gust->SetEnabled(false);
  for (auto& image : figure->GetAllInChildren<Image>(true)) image->shade = Color::Hex(0x10204a);
}

// ---- Building

void MapMonument::AddPartToBuildUp() { mapMonumentChest->ShowOpen(++parts, true); }

Routine MapMonument::Build() {
  const Vec2 basket = mapMonumentChest->Owner()->WorldPosition();
  auto over = [&](std::string_view effect, float height) {
    return InstantiateAt(LoadTemplate(effect), basket + Vec2(0, height * Map::Instance->scaleMapContainer),
                         Map::Instance->containerRt);
  };
  co_await Seconds(1);
  const bool explained = progressState.worldLevelId == LevelsPerMonument && Plokie::Instance;
  if (explained) Plokie::Instance->newBubble("MONUMENT_BUILD", true, false, PlokieState::NONE);
  if (Sounds::Instance) Sounds::Instance->Play_Map_Build_Monument();
  auto glow = over(mapMonumentChest->chestOnTheRight ? "Prefabs/VFX/Basket_Open_Glow_Right"
                                                     : "Prefabs/VFX/Basket_Open_Glow_Left",
                   0.85f);
  co_await Seconds(0.5f);
  auto dust = over("Prefabs/VFX/Big_Explosion_01", 1.5f);
  co_await Shake(0.5f, 15);
  ShowMonument(true);
  Destroy(glow);
  co_await Shake(0.25f, 10);
  StartRoutine(AfterBuilding(dust, explained));
}

Routine MapMonument::AfterBuilding(Ref<SceneObject> dust, bool explained) {
  co_await Seconds(1);
  if (explained && stars < StarsPerMonument) Plokie::Instance->Close();  // else it speaks of the chest by now
  Destroy(dust, 1);
}

void MapMonument::ShowMonument(bool build) {
  if (monumentOb->ChildCount() == 0) Plokpedia::CreateFigure(monumentId, monumentOb);
  monumentOb->SetActive(true);
  planOb->SetActive(false);
  if (mapMonumentChest) mapMonumentChest->Hide();
  if (mapMonumentStars) mapMonumentStars->ShowStarCounter(stars);
  if (!build) return;

  const Vec2 size = std::exchange(monumentOb->scale, {1.3f, 0.1f});
  Tween(monumentOb).Scale(size * Vec2(0.85f, 1.3f), 0.22f).Scale(size, 0.8f, Ease::OUT_ELASTIC);
  for (auto& gust : monumentOb->GetAllInChildren<FxGust>()) gust->Play();
  ShowMonumentStars();
  for (int i = 0; i < 10; i++) {
    auto spark = Instantiate(Map::Instance->sparkPrefab, Owner());
    spark->position = {0, 1};
    spark->Get<FxSpark>()->InitForMonument();
  }
  if (Plokpedia::Instance) Plokpedia::Instance->CountCards();
}

// ---- Its stars

void MapMonument::ShowMonumentStars() {
  if (!monumentOb->ActiveSelf()) return;
  if (!mapMonumentStars) {
    auto counter = Instantiate(Map::Instance->starCounterPrefab, Owner());
    counter->position = {0, 1};
    mapMonumentStars = counter->Get<MapMonumentStars>();
    mapMonumentStars->mapMonument = *this;
  }
  mapMonumentStars->ShowStarCounter(stars);
}

void MapMonument::AddFlyingStar() {
  stars++;
  if (!mapMonumentStars) return;
  mapMonumentStars->ShowStarCounter(stars);
  if (stars == StarsPerMonument && Sounds::Instance) Sounds::Instance->Play_Win(1);
}

void MapMonument::blinkLevels() {
  for (auto& node : levels)
    if (node && !node->ShowsAllStars()) node->baseBlink->Init(0);
}

// A building site says that it is not done; a monument shows what it can do.
void MapMonument::OnClick() {
  if (!Map::Instance->ValidClick()) return;
  if (!monumentOb->ActiveSelf()) return FxWobble::Refuse(mapMonumentChest->Owner());
  if (Sounds::Instance) Sounds::Instance->Play_Click_Tic();
  for (auto& gust : monumentOb->GetAllInChildren<FxGust>()) gust->Play();
}
