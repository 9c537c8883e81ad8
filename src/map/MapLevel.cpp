#include "map/MapLevel.h"

#include "data/GameState.h"
#include "data/Level.h"
#include "engine/Graphic.h"
#include "engine/Tween.h"
#include "framework/ServiceLocator.h"
#include "fx/AtlasGUI2.h"
#include "fx/FxBounce.h"
#include "fx/GeneralFx.h"
#include "fx/Sounds.h"
#include "map/Map.h"
#include "map/MapSection.h"
#include "shell/IQueueManager.h"

static const Register<MapLevel> type;

void MapLevel::Bind(Fields& f) {
  f("baseIm", baseIm)("boxIm", boxIm)("numberRt", numberRt)("star", star)("OnClick", &MapLevel::OnClick);
}

void MapLevel::Init(const std::shared_ptr<Level>& newLevel) {
  level = newLevel;
  level->mapLevel = *this;
  auto& game = mainState;
  const int stars = level->status.stars;
  levelHasBeenCompleted = level->num < game.worldLevelNum;
  newStars = level == game.currentLevel ? std::clamp(game.addStarsToLevel, 0, stars) : 0;
  ShowNumber();
  ShowBase(levelHasBeenCompleted && stars == 3 && newStars == 0);
  for (int i = 0; i < int(star.size()); i++)
    star[std::size_t(i)]->SetActive(levelHasBeenCompleted && i < stars - newStars);
  const bool justWon = game.advanceLevel && game.worldLevelId == level->worldLevelId + 1;
  boxIm->Owner()->SetActive(!levelHasBeenCompleted || justWon);
  boxIm->sprite = AtlasGUI2::state.sprBox;
}

void MapLevel::ShowNumber() {
  if (mainState.worldLevelId < 1) return;  // a newcomer sees no numbers yet
  const std::string digits = std::to_string(level->num);
  for (std::size_t i = 0; i < digits.size(); i++) {
    auto digit = NewObject("Digit", numberRt);
    digit->size = {0.35f, 0.35f};
    digit->position = {(float(i) - float(digits.size() - 1) / 2) * 0.2f, 0};
    auto image = digit->Add<Image>();
    image->sprite = AtlasGUI2::GetLevelSpriteNo(digits[i] - '0');
    image->catchesTaps = false;
  }
}

void MapLevel::ShowBase(bool threeStars) {
  auto& sprites = AtlasGUI2::state;
  baseIm->sprite = level->hard ? (threeStars ? sprites.sprBaseDoneHardLevel : sprites.sprBaseHardLevel)
                               : (threeStars ? sprites.sprBaseDone : sprites.sprBase);
}

void MapLevel::OnClick() {
  if (!levelHasBeenCompleted || !Map::Instance || !Map::Instance->dragActive) return;
  if (Sounds::Instance) Sounds::Instance->Play_Click_General();
  mainState.currentLevel = level;
  auto queue = ServiceLocator::Resolve<IQueueManager>();
  queue->AddToQueue(QueueTab::LEVEL_INFO_PLAY, true);
  queue->ShowQueue(0);
}

// ---- What the level just played brought

void MapLevel::EmptyBox() { StartRoutine(Celebrate(true)); }
void MapLevel::ShowStars() { StartRoutine(Celebrate(false)); }

Routine MapLevel::Celebrate(bool emptyBox) {
  mainState.addStarsToLevel = 0;
  if (emptyBox && boxIm->Owner()->ActiveSelf()) {
    co_await Seconds(0.6f);
    boxIm->sprite = AtlasGUI2::state.sprBoxEmpty;
    auto box = boxIm->Owner();
    GeneralFx::RazireStars(box, box->WorldPosition(), {}, AtlasGUI2::state.sprStarWhite, 7, 0.4f, 0.4f, 1.5f,
                           0.5f, true);
    Tween(box).Jump(box->WorldPosition(), 0.8f, 0.35f).Scale({0, 0}, 0.2f, Ease::IN_BACK);
    co_await Seconds(0.6f);
    box->SetActive(false);
  }
  const int stars = level->status.stars;
  for (int i = std::max(0, stars - newStars); i < std::min(stars, int(star.size())); i++) {
    auto shown = star[std::size_t(i)];
    shown->SetActive(true);
    shown->scale = {3, 3};
    Tween(shown).Scale({1, 1}, 0.25f, Ease::IN_QUAD);
    co_await Seconds(0.25f);
    if (Sounds::Instance) Sounds::Instance->Play_Game_Win_Star(i + 1);
  }
  if (newStars > 0 && stars == 3) {
    ShowBase(true);
    if (Sounds::Instance) Sounds::Instance->Play_Map_level_3_Stars();
  }
  newStars = 0;
  if (Map::Instance) Map::Instance->ShowPointer();
}

// ---- The pointer's place

void MapLevel::AnimateLevelBase() {
  levelHasBeenCompleted = true;
  auto box = boxIm->Owner();
  if (!box->ActiveSelf()) return;
  boxIm->sprite = AtlasGUI2::state.sprBoxFull;
  Tween(box).Scale({1.2f, 0.85f}, 0.08f).Scale({1, 1}, 0.3f, Ease::OUT_BACK);
  GeneralFx::RazireStars(box, box->WorldPosition() + Vec2(0, 0.25f), {}, AtlasGUI2::state.sprStarWhite, 7,
                         0.3f, 0.3f, 1.5f, 0.5f, true);
}

void MapLevel::CreateHalo() {
  auto halo = NewObject("Halo", Owner());
  halo->position = {0, -0.3f};
  halo->size = {1, 0.6f};
  halo->SetFirst();
  auto image = halo->Add<Image>();
  image->sprite = AtlasGUI2::state.sprHalo2;
  image->catchesTaps = false;
  halo->Add<FxWave>()->Init({}, 0, 2.5f, 1, 0.75f, true);
}
