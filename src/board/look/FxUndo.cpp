#include "board/look/FxUndo.h"

#include "board/BoardView.h"
#include "fx/FxDisappear.h"
#include "fx/FxFade.h"
#include "shell/Music.h"

static const Register<FxUndo> undoType;
static const Register<FxUndoStripe> stripeType;

// ---- FxUndo

void FxUndo::Init(UndoRun& record) {
  undo = record;
  auto& view = *BoardView::Instance;
  background = view.canvasBackground;
  boardAt = rt->position;
  if (background) backgroundAt = background->position;
  // The board refuses taps by itself meanwhile, and wants them again while the dimmer still fades.
  view.fxFadeToBlack->Get<Image>()->catchesTaps = false;
  view.fxFadeToBlack->Get<FxFade>()->FadeIn(0, 0.1f);
  for (int i = 0; i < 4; i++) Instantiate(view.gameUndoStripePrefab, view.canvasGame);
  undoRt = Instantiate(view.gameUndoIconPrefab, view.canvasGame);
  if (Music::Instance) Music::Instance->Pause();
  musicPaused = true;
}

void FxUndo::OnUpdate() {
  if (!undo) {
    Rest();
    return RemoveSelf();
  }
  if (undo->restored && !calming) {
    calming = true;
    boardAt.y = rt->position.y;  // the window may have moved
  }
  float strength = undo->restored ? undo->timer : 0.4f - undo->timer;
  float x = Chance().Range(-2.0f, 2.0f) * strength;
  rt->position = {boardAt.x + x, boardAt.y};
  if (background) background->position = backgroundAt + Vec2(x, 0);
}

void FxUndo::Rest() {
  if (!musicPaused) return;
  musicPaused = false;
  rt->position = boardAt;
  if (background) background->position = backgroundAt;
  if (undoRt) undoRt->Add<FxDisappear>()->Init(115, 0, 400, 0, 0);
  if (BoardView::Instance) BoardView::Instance->fxFadeToBlack->Get<FxFade>()->FadeOut();
  if (Music::Instance) Music::Instance->Play();
}

void FxUndo::OnDestroy() {
  if (musicPaused && Music::Instance) Music::Instance->Play();
}

// ---- FxUndoStripe

void FxUndoStripe::OnStart() {
  pyF = Chance().Range(-5.0f, 5.0f);
  sizeF = Chance().Range(0.1f, 1.0f);
  timer = Chance().Range(0.9f, 1.0f);
  Next();
}

void FxUndoStripe::Next() {
  pyI = pyF;
  sizeI = sizeF;
  pyF = Chance().Range(-5.0f, 5.0f);
  sizeF = Chance().Range(0.02f, 0.8f);
  speed = Chance().Range(5.0f, 10.0f);
  lerp = 0;
}

void FxUndoStripe::OnUpdate() {
  lerp = std::min(1.0f, lerp + speed * Time::Delta());
  rt->SetWorldPosition({0, SmoothStep(pyI, pyF, lerp)});
  rt->size = {14, SmoothStep(sizeI, sizeF, lerp)};
  if (lerp == 1) Next();
  if ((timer -= Time::Delta()) <= 0) DestroyElement();
}
