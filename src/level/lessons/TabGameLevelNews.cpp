#include "level/lessons/TabGameLevelNews.h"

#include "board/GameControl.h"
#include "data/state/LooksState.h"
#include "engine/Graphic.h"
#include "fx/FxLanguage.h"
#include "fx/PlokBricksConfigurator.h"
#include "fx/Prefabs.h"
#include "fx/SwingFx.h"
#include "level/Plokie.h"

static const Register<TabGameLevelNews> type;

void TabGameLevelNews::Bind(Fields& f) {
  f("fxMoveInOut", fxMoveInOut)("brickOb", brickOb)("mannerOb", mannerOb)("brickHeadTx", brickHeadTx);
  f("brickInfoTx", brickInfoTx)("brickIm", brickIm)("mannerIm", mannerIm)("blasterIm", blasterIm);
  f("Continue", &TabGameLevelNews::Continue);
}

void TabGameLevelNews::OpenBrickInfo(SpriteRef icon, std::string_view head, std::string_view info,
                                     float delay) {
  brickIm->sprite = std::move(icon);
  Show(false, head, info, delay);
}

void TabGameLevelNews::OpenManner(Combination shape, float delay) {
  using Sprites = PlokBricksConfigurator;
  struct Lesson {
    SpriteRef Sprites::*shape;
    const char* info;
    SpriteRef Sprites::*blaster;
  };
  static constexpr Lesson lessons[] = {
      {&Sprites::sprIngameCombinationL, "HELP_ROW", &Sprites::sprRowBlasterRed},
      {&Sprites::sprIngameCombinationZ, "HELP_STAR", &Sprites::sprStarBlasterRed},
      {&Sprites::sprIngameCombinationT, "HELP_STAR", &Sprites::sprStarBlasterRed},
      {&Sprites::sprIngameCombinationI, "HELP_ROW", &Sprites::sprRowBlasterRed},
      {&Sprites::sprIngameCombinationO, "HELP_STAR", &Sprites::sprStarBlasterRed},
      {&Sprites::sprIngameCombination5, "HELP_COL", &Sprites::sprColumnBlasterRed},
  };
  const Lesson& lesson = lessons[int(shape)];
  mannerIm->sprite = (*sprites).*lesson.shape;
  mannerIm->SetEnabled(true);
  for (auto& brick : mannerIm->Owner()->Children()) Destroy(brick);
  blasterIm->sprite = (*sprites).*lesson.blaster;
  Show(true, "VADUDUVU_BLASTER_COMBINATION", lesson.info, delay);
}

void TabGameLevelNews::ShowShapeAsMade(const std::vector<Vec2>& cells, int color) {
  constexpr float LargestBrick = 0.62f;
  auto sprite = sprites->GetAtlasSpriteFromColor(color);
  if (cells.empty() || !sprite) return;
  Area span{cells.front(), cells.front()};
  for (Vec2 cell : cells)
    span = {{std::min(span.min.x, cell.x), std::min(span.min.y, cell.y)},
            {std::max(span.max.x, cell.x), std::max(span.max.y, cell.y)}};
  auto place = mannerIm->Owner();
  const float side = std::min(LargestBrick, place->size.x / (std::max(span.Size().x, span.Size().y) + 1));
  mannerIm->SetEnabled(false);
  for (Vec2 cell : cells)
    Prefabs::CreatePrefabAnchored(place, (cell - span.Center()) * side, {}, sprite)->size =
        looksState.size * side;
}

void TabGameLevelNews::Show(bool manner, std::string_view head, std::string_view info, float delay) {
  brickOb->SetActive(!manner);
  mannerOb->SetActive(manner);
  brickHeadTx->SetTagText(head);
  brickInfoTx->SetTagText(info);
  Open(delay);
}

void TabGameLevelNews::Open(float delay) { fxMoveInOut->MoveIn(delay); }

void TabGameLevelNews::Continue() {
  if (fxMoveInOut->moveState != MoveState::OPEN) return;
  fxMoveInOut->MoveOut();
  if (!GameControl::Instance || !GameControl::Instance->hasTutorial) return;
  if (Plokie::Instance) Plokie::Instance->CLoseTapToContinue();
  GameControl::Instance->tutorialPause = 0.5f;
}
