#include "fx/SwingFx.h"

#include "fx/FxFade.h"
#include "fx/Sounds.h"

static const Register<FxMoveInOutTabRadial> radialType;
static const Register<FxMoveInOutStoreItem> storeItemType;

namespace {

// The offset from the rest position, as a share of the radius, at a progress of 0 to 1. It starts 1.2 radii
// away and settles (in), or leaves with a growing swing (out, progress running down).
float Swing(float lerp, float outerEnd, float degrees) {
  float r = lerp < outerEnd ? 1 - lerp / outerEnd : 0;
  float pow = Clamp01(std::pow(1 - lerp, 4.0f));
  return (0.2f + r) * Cos(degrees * lerp) * pow;
}
float SwingIn(float lerp) { return Swing(lerp, 0.15f, 530); }
float SwingOut(float lerp, bool inverse) { return Swing(lerp, 0.2f, 440) * (inverse ? -1.0f : 1.0f); }

}  // namespace

// ---- FxMoveInOutTabRadial

void FxMoveInOutTabRadial::Bind(Fields& f) {
  f("backOb", backOb)("fadeToBlack", fadeToBlack)("radiusX", radiusX)("radiusY", radiusY);
  f("centerOnStart", centerOnStart)("playSound", playSound)("move", move);
}

void FxMoveInOutTabRadial::OnCreate() {
  Effect::OnCreate();
  if (centerOnStart) rt->position = {};
  positionI = rt->position;
  moveState = move == Move::IN ? MoveState::MOVING : MoveState::CLOSED;
  if (move != Move::IN) Park();
}

void FxMoveInOutTabRadial::OnStart() {
  if (move != Move::IN) Reset();
}

void FxMoveInOutTabRadial::Reset() {
  moveState = MoveState::CLOSED;
  move = Move::NONE;
  SetEnabled(false);
  if (backOb) backOb->SetActive(false);
  Owner()->SetActive(false);
}

void FxMoveInOutTabRadial::MoveIn(float newDelay) {
  Owner()->SetActive(true);
  moveState = MoveState::MOVING;
  move = Move::IN;
  lerp = 0;
  delay = newDelay + 0.01f;  // backdrop and dimmer come a frame before the swing
  SetEnabled(true);
}

void FxMoveInOutTabRadial::MoveOut(float newDelay, bool inverse) {
  if (moveState == MoveState::CLOSED || move == Move::OUT) return;  // an impatient second tap changes nothing
  inverseOut = inverse;
  moveState = MoveState::MOVING;
  delay = newDelay;
  move = Move::OUT;
  lerp = 1;
  SetEnabled(true);
  Owner()->SetActive(true);
}

void FxMoveInOutTabRadial::OnUpdate() {
  if (Waits(delay)) {
    if (delay > 0) return;
    if (backOb) backOb->SetActive(true);
    if (fadeToBlack) fadeToBlack->FadeIn(0, -1);
    if (move == Move::IN && playSound && Sounds::Instance) Sounds::Instance->Play_Tab_In_Light();
    return;
  }
  Vec2 radius{radiusX, radiusY};
  if (move == Move::IN) {
    if (lerp >= 1) {
      rt->position = positionI;
      moveState = MoveState::OPEN;
      SetEnabled(false);
      return;
    }
    lerp = std::min(lerp + Time::Delta(), 1.0f);
    rt->position = positionI + radius * SwingIn(lerp);
  } else if (move == Move::OUT) {
    if (lerp > 0) {
      lerp = std::max(lerp - 2 * Time::Delta(), 0.0f);
      rt->position = positionI + radius * SwingOut(lerp, inverseOut);
      return;
    }
    moveState = MoveState::CLOSED;
    move = Move::NONE;
    Ref<FxMoveInOutTabRadial> self(*this);
    OnMoveOutFinish();
    if (!self || moveState != MoveState::CLOSED) return;  // a listener removed it or swung it in again
    Park();
    if (backOb) backOb->SetActive(false);
    if (fadeToBlack) fadeToBlack->FadeOut(0);
    SetEnabled(false);
    Owner()->SetActive(false);
  }
}

// ---- FxMoveInOutStoreItem

void FxMoveInOutStoreItem::Bind(Fields& f) { f("radiusX", radiusX)("inverseOut", inverseOut); }

void FxMoveInOutStoreItem::Open(float newDelay) {
  positionI = rt->position;
  rt->position = positionI + Vec2(radiusX, 0);
  lerp = 0;
  delay = newDelay;
}

void FxMoveInOutStoreItem::Close(float newDelay) {
  if (isClosed) return;
  delay = newDelay;
  moveIn = false;
  lerp = 1;
  SetEnabled(true);
}

void FxMoveInOutStoreItem::OnUpdate() {
  if (Waits(delay)) return;
  if (moveIn) {
    if (lerp >= 1) {
      rt->position = positionI;
      SetEnabled(false);
      return;
    }
    lerp = std::min(lerp + Time::Delta(), 1.0f);
    rt->position = positionI + Vec2(radiusX * SwingIn(lerp), 0);
  } else if (lerp > 0) {
    lerp = std::max(lerp - 2 * Time::Delta(), 0.0f);
    rt->position = positionI + Vec2(radiusX * SwingOut(lerp, inverseOut), 0);
  } else {
    isClosed = true;
    DestroyElement();
  }
}
