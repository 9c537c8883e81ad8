#include "level/TabGameLevelNews.h"

#include "board/GameControl.h"
#include "engine/Graphic.h"
#include "fx/FxLanguage.h"
#include "fx/PlokBricksConfigurator.h"
#include "fx/SwingFx.h"
#include "level/Plokie.h"

static const Register<TabGameLevelNews> type;

void TabGameLevelNews::Bind(Fields& f) {
  f("fxMoveInOut", fxMoveInOut)("brickOb", brickOb)("mannerOb", mannerOb)("brickHeadTx", brickHeadTx);
  f("brickInfoTx", brickInfoTx)("brickIm", brickIm)("mannerIm", mannerIm)("blasterIm", blasterIm);
  f("Continue", &TabGameLevelNews::Continue);
}

void TabGameLevelNews::OpenBrickInfo(SpriteRef icon, std::string_view head, std::string_view info, float delay) {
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
  blasterIm->sprite = (*sprites).*lesson.blaster;
  Show(true, "VADUDUVU_BLASTER_COMBINATION", lesson.info, delay);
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
