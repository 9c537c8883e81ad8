#include "board/Flights.h"

#include "board/BoardView.h"
#include "board/BrickView.h"
#include "board/GameControl.h"
#include "data/state/LooksState.h"
#include "fx/AtlasGUI2.h"
#include "fx/BlasterRay.h"
#include "fx/BrickFx.h"
#include "fx/FxFade.h"
#include "fx/FxLanguage.h"
#include "fx/GeneralFx.h"
#include "fx/Music.h"
#include "fx/PlokBricksConfigurator.h"
#include "fx/Prefabs.h"
#include "fx/Sounds.h"
#include "level/GameBonusTimerAndCoins.h"
#include "level/GameBottomPanel.h"
#include "level/GameTopPanel.h"

static const Register<FxBubbleFlyToColumn> bubbleType;
static const Register<FxHommingBoosterCometToNext> cometType;
static const Register<FxMatch4ZoomOut> match4Type;
static const Register<FxPotter> potterType;
static const Register<FxPotterBrickToNext> potterBrickType;
static const Register<FxLocateBooster> locateType;
static const Register<FxUndo> undoType;
static const Register<FxUndoStripe> stripeType;
static const Register<FxCountdown> countdownType;
static const Register<FxScorePopup> scoreType;
static const Register<FxBonusLevelCoinToCoins> coinType;

using Prefabs::CreatePrefabAt;

static constexpr Color White;

void Play(void (Sounds::*sound)()) {
  if (Sounds::Instance) ((*Sounds::Instance).*sound)();
}

Vec2 SlotOfLine(int nextId) {
  return GamePotline::Instance->Owner()->WorldPosition() + GamePotline::GetPosition(nextId).place;
}

// ---- FxBubbleFlyToColumn

void FxBubbleFlyToColumn::Init(const PlokBricksConfigurator& configurator, GameRiseAndDrop& item) {
  sprites = &configurator;
  rad = item;
  angleBounce = 100 + float(Chance().Range(0, 19));
  zigzagAngle = float(Chance().Range(0, 359));
  if (item.isBubble) {
    auto skin = Prefabs::CreatePrefabAnchored(
        rt, {}, {}, item.isDoubleBubble ? sprites->sprBubbleDouble : sprites->sprBubble);
    skin->size = looksState.size * 0.9f;
  }
  SetScale(item.scale);
  if (item.phase == GameRiseAndDrop::Phase::ARRIVED) return;
  Play(item.isBalloon ? &Sounds::Play_Game_Balloon_Rise : &Sounds::Play_Game_Bubble_Rise);
}

void FxBubbleFlyToColumn::OnUpdate() {
  if (!rad) return DestroyElement();
  auto& item = *rad;
  auto wobble = Get<FxBlob>();
  if (item.scale < 1) SetScale(item.scale);
  else if (!wobble) {
    SetScale(1);
    wobble = rt->Add<FxBlob>();
    wobble->Init(item.isBalloon ? 0.025f : 0.1f, item.isBalloon ? 100 : 300);
  }
  switch (item.phase) {
    case GameRiseAndDrop::Phase::WAITING:
      rt->SetWorldPosition(item.from);
      break;
    case GameRiseAndDrop::Phase::RISING: {
      float dy = item.to.y - item.from.y, lerp = item.lerp;
      float sway = Sin(lerp * 180) * Sin(lerp * (zigzagAngle + 800)) * 0.2f;
      rt->SetWorldPosition({SmoothStep(item.from.x, item.to.x, 1.25f * lerp) + sway,
                            item.to.y - dy / Sin(angleBounce) * Sin(angleBounce * (1 - lerp))});
      rt->angle = sway * 30;
      if (!item.isBubble || lerp >= 0.8f || !BoardView::Instance) break;
      if ((createMiniBubbleTimer -= Time::Delta()) > 0) break;
      GeneralFx::Bubbles(BoardView::Instance->canvasFrontboard, rt->WorldPosition(), 1, sprites->sprBubble);
      createMiniBubbleTimer = Chance().Range(0.2f, 0.3f);
      break;
    }
    case GameRiseAndDrop::Phase::ARRIVED:
      rt->SetWorldPosition(item.to);
      rt->angle = 0;
      if (wobble && item.isBubble) wobble->Set(0.05f, 200);
      break;
  }
}

// ---- FxHommingBoosterCometToNext

void FxHommingBoosterCometToNext::Init(const PlokBricksConfigurator& configurator, BoosterComet& record) {
  sprites = &configurator;
  comet = record;
  SetScale(0);
}

void FxHommingBoosterCometToNext::OnUpdate() {
  if (!comet) return DestroyElement();
  if (!comet->launched || launched) return;
  launched = true;
  Launch();
}

void FxHommingBoosterCometToNext::Launch() {
  bool toButton = comet->spawn == BoosterSpawnType::WILD_BAR;
  Vec2 from = comet->from, to = from;
  if (!toButton) to = SlotOfLine(comet->nextId);
  else if (GameBottomPanel::Instance) to = GameBottomPanel::Instance->GetButtonPosition(comet->type);
  auto canvas = BoardView::Instance->canvasBottom;
  Play(&Sounds::Play_Game_Blast_To_Next);
  GeneralFx::Wave(canvas, from, White, sprites->sprHaloBlast, 1.2f, 2.5f, 4);
  auto ray = CreatePrefabAt(canvas, from, {}, sprites->sprComet);
  ray->Get<Image>()->mode = ImageMode::SLICED;
  // Whatever the distance, it is there in 3.5/30 s.
  float distance = (to - from).Length();
  ray->Add<FxBlasterRay>()->Init(*sprites, AngleOf(to - from), 0, distance, 1.2f, 0, distance * 30 / 3.5f, true,
                                 comet->spawn);
}

// ---- FxMatch4ZoomOut

void FxMatch4ZoomOut::Init(const PlokBricksConfigurator& configurator, NewBlaster& record) {
  sprites = &configurator;
  blaster = record;
  pI = rt->WorldPosition();
}

void FxMatch4ZoomOut::Halo(Vec2 place) {
  CreatePrefabAt(backRt, place + Vec2(0, 0.025f), {}, sprites->sprHaloBrick)->size = {1.3f, 1.35f};
}

void FxMatch4ZoomOut::Take(const GameBrickControl& brick, BrickView& view) {
  auto picture = view.bigBody ? view.bigBody : view.body;
  if (!picture) return;
  if (auto wobble = picture->Get<FxBoing>()) wobble->End();
  if (view.bigBody) {
    Vec2 at = picture->WorldPosition();
    Vec2 half = brick.bigBoyType == BigBoyType::_2x1 ? Vec2(0.5f, 0) : Vec2(0, 0.5f);
    if (brick.bigBoyType == BigBoyType::_2x1 || brick.bigBoyType == BigBoyType::_1x2) Halo(at - half), Halo(at + half);
    view.bigBody = nullptr;
  } else {
    picture->position = {};
    picture->size = looksState.size;
    Halo(picture->WorldPosition());
    view.body = nullptr;
  }
  picture->SetParent(frontRt);
}

void FxMatch4ZoomOut::OnUpdate() {
  if (!blaster) return DestroyElement();
  bool earned = blaster->type != BoosterType::NONE;
  float rest = earned ? 1.05f : 1;
  if (!blaster->flying) {
    float lerp = std::min(1.0f, blaster->time / NewBlaster::ZoomTime);
    SetScale(earned ? SmoothStep(1, rest, lerp) : 1 + 0.1f * Sin(lerp * 180));
    return;
  }
  float lerp = blaster->lerp;
  if (!earned) return SetScale(1 - lerp);
  rt->SetWorldPosition(Lerp(pI, SlotOfLine(blaster->nextId), lerp));
  SetScale(rest * (1 + 0.2f * Sin(lerp * 180) - 0.7f * lerp * lerp));
}

// ---- FxPotter, FxPotterBrickToNext

void FxPotter::Init(bool throwLid) {
  if (GamePotline::Instance) {
    rt->SetParent(GamePotline::Instance->Owner());
    rt->SetFirst();
  }
  rt->angle = 1;
  p = rt->position;
  if (throwLid && rt->ChildCount() > 0)
    rt->Child(rt->ChildCount() - 1)->Add<FxFall>()->Init(float(Chance().Range(70, 109)), 2.5f, 0.2f, 10, false);
}

void FxPotter::OnUpdate() {
  if (lerp < 1) {
    lerp = std::min(1.0f, lerp + 2 * Time::Delta());
    rt->position = p + Vec2(0, 0.5f * (Sin(lerp * 360) * (1 - lerp) - 0.5f * Sin(SmoothStep(0, 90, lerp))));
    dir = Sign(rt->WorldPosition().x);
    return;
  }
  rt->position.x += dir * speed * Time::Delta();
  speed += 70 * Time::Delta();
  if (std::abs(rt->WorldPosition().x) > 10) DestroyElement();
}

void FxPotterBrickToNext::Init(JarBrick& record) {
  brick = record;
  pI = rt->WorldPosition();
}

void FxPotterBrickToNext::OnUpdate() {
  if (!brick) return DestroyElement();
  if (brick->phase != phase) {
    phase = brick->phase;
    if (phase == JarBrick::Phase::LEAVING) {
      pI = rt->WorldPosition();
      pF = pI + Vec2(0, 0.5f);
    } else if (phase == JarBrick::Phase::WAITING) {
      pI = rt->WorldPosition();
      pF = SlotOfLine(0);
      v = {(pF.x - pI.x) * -0.25f + 0.5f, 1.25f};
      auto tab = GamePotline::Instance->potlineTabRt;
      if (brick->type == BoosterType::NONE && tab) rt->SetParent(tab);
    }
  }
  float lerp = brick->lerp;
  if (phase == JarBrick::Phase::LEAVING) rt->SetWorldPosition(Lerp(pI, pF, lerp));
  if (phase != JarBrick::Phase::FLYING) return;
  rt->SetWorldPosition(Vec2(SmoothStep(pI.x, pF.x, lerp), SmoothStep(pI.y, pF.y, lerp)) + v * Sin(lerp * 180));
  SetScale(Lerp(1.0f, 1.7f, std::min(1.45f * lerp, 1.0f)));
  rt->angle = 0;
}

// ---- FxLocateBooster

void FxLocateBooster::Init(const PlokBricksConfigurator& configurator, HomingBlaster& record) {
  blaster = record;
  auto target = record.target;
  if (!target) return DestroyElement();
  Vec2 brick = target->Owner()->WorldPosition();
  pF = brick - Vec2(0, 0.15f * float(target->multiBricks.size()));
  auto hat = record.hatTrickBooster ? FindObject("HatTrickHat") : nullptr;
  pI = hat ? hat->WorldPosition() : brick;
  scaleMin = hat ? 0.25f : 0.5f;
  rt->SetWorldPosition(pI);
  rt->size = looksState.size;
  SetScale(0);
  if (im) im->sprite = configurator.GetAtlasBlasterSpriteFromColor(record.color, record.type);
  Play(&Sounds::Play_Tab_In_Light);
  auto canvas = hat ? hat : BoardView::Instance->canvasActionboard;
  GeneralFx::Wave(canvas, Lerp(pI, pF, 0.05f), White, AtlasGUI2::state.sprHaloRays, 1, 2, 10);
  GeneralFx::Wave(canvas, Lerp(pI, pF, 0.05f), White, AtlasGUI2::state.sprHalo2, 1, 3.5f, 7);
}

void FxLocateBooster::OnUpdate() {
  if (!blaster) return Land();
  float lerp = blaster->lerp;
  float middle = (0.5f - std::abs(lerp - 0.5f)) * 2, arc = Sin(lerp * 180);
  rt->SetWorldPosition(Lerp(pI, pF, lerp) + Vec2(0, 1.25f * arc));
  SetScale((lerp > 0.5f ? 1 : std::max(scaleMin, 2 * lerp)) + 0.5f * arc);
  rt->angle = -10 * middle;
}

void FxLocateBooster::Land() {
  auto canvas = BoardView::Instance->canvasGame;
  Vec2 at = pF - Vec2(0, 0.15f);
  Play(&Sounds::Play_Game_Hit);
  GeneralFx::Wave(canvas, at, White, AtlasGUI2::state.sprCircle, 1.5f, 2.5f, 10);
  GeneralFx::Wave(canvas, at, White, AtlasGUI2::state.sprSunrays, 2, 5, 7);
  GeneralFx::FallingStars(canvas, at, 10, 1);
  DestroyElement();
}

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

// ---- FxCountdown

namespace {
constexpr float ZoomFar = 5, ZoomRest = 1;
}

void FxCountdown::Init(BonusCountdown& record) {
  countdown = record;
  tx = Get<FxLanguage>();
  ShowStep(record.step);
}

void FxCountdown::InitTimeUp() {
  timeUp = true;
  tx = Get<FxLanguage>();
  ShowStep(-1);
  stepTimer = 1.5f;
}

void FxCountdown::ShowStep(int newStep) {
  step = newStep;
  lerp = 0;
  zoomIn = true;
  SetScale(ZoomFar);
  if (!tx) return;
  if (step > 0) tx->SetText(step);
  else tx->SetTagText(step == 0 ? "LEVEL_GO" : "TIME_UP");
}

void FxCountdown::OnUpdate() {
  if (zoomIn) {
    if (lerp < 1) {
      lerp = std::min(1.0f, lerp + 15 * Time::Delta());
      SetScale(SmoothStep(ZoomFar, ZoomRest, lerp));
      if (lerp == 1) {
        Play(timeUp ? &Sounds::Play_Game_Bonus_Timeup : &Sounds::Play_Game_Bonus_Countdown);
        if (timeUp) looksState.shakeCamera = 2;
      }
    }
    if (timeUp) {
      stepTimer -= Time::Delta();
    } else if (countdown && countdown->step >= 0) {
      if (countdown->step != step) ShowStep(countdown->step);
      return;
    }
    if (timeUp && stepTimer > 0) return;
    zoomIn = false;
    lerp = 0;
    return;
  }
  lerp = std::min(1.0f, lerp + 20 * Time::Delta());
  SetScale(Lerp(ZoomRest, ZoomFar, lerp));
  if (lerp < 1) return;
  if (!timeUp && Music::Instance) Music::Instance->PlaySong_Bonus();
  DestroyElement();
}

// ---- FxScorePopup

void FxScorePopup::Bind(Fields& f) { f("scoreTx", scoreTx); }

void FxScorePopup::Init(int newScore, float newDelay) {
  score = newScore;
  delay = newDelay;
  if (scoreTx) scoreTx->SetText("");
}

void FxScorePopup::OnUpdate() {
  if (Waits(delay) && delay > 0) return;
  if (scoreTx) {
    scoreTx->SetText(score);
    int hundreds = score / 100;
    scoreTx->Owner()->scale *= 1 + std::min(float(hundreds) * 0.1f, 0.5f);
  }
  rt->Add<FxDisappear>()->Init(90, 0, 600, 0.7f, 0.2f);
  RemoveSelf();
}

// ---- FxBonusLevelCoinToCoins

void FxBonusLevelCoinToCoins::Init(int newCoins) {
  coins = newCoins;
  if (GameTopPanel::Instance) rt->SetParent(GameTopPanel::Instance->Owner());
  pI = pF = rt->WorldPosition();
  if (GameBonusTimerAndCoins::Instance && GameBonusTimerAndCoins::Instance->coinRt)
    pF = GameBonusTimerAndCoins::Instance->coinRt->WorldPosition();
}

void FxBonusLevelCoinToCoins::OnUpdate() {
  if (reduce) {  // a short squeeze before the flight
    lerp = std::min(1.0f, lerp + 10 * Time::Delta());
    SetScale(SmoothStep(1, 0.8f, lerp));
    if (lerp < 1) return;
    reduce = false;
    lerp = 0;
    return;
  }
  lerp = std::min(1.0f, lerp + 3 * Time::Delta());
  float t = lerp * lerp;
  rt->SetWorldPosition(Lerp(pI, pF, t) - Vec2(0, Sin(t * 180)));
  SetScale(SmoothStep(0.8f, 0.6f, lerp));
  if (lerp < 1) return;
  if (GameBonusTimerAndCoins::Instance) GameBonusTimerAndCoins::Instance->IncCoinsVirtual(coins);
  DestroyElement();
}
