// The throw of a next brick onto its column, growth out of a bubble, falling, landing.
//
// Gravity is a chain: a brick that moves or goes tells the board (MoveBricksAbove), which tells the next
// brick above to move, and that one's own move carries on. A brick takes its new cell at once and then
// travels there.
#include "board/GameBrickControl.h"
#include "board/BoardLook.h"
#include "board/GameControl.h"
#include "fx/Effect.h"

void GameBrickControl::Step(float dt) {
  if (aligning) return ThrowStep(dt);
  if (fallingFromBubble) return GrowthStep(dt);
  if (bubbleMachineReleasingBubbles > 0) BubbleMachine();
  if (!hit.empty())
    HitCountdown(dt);
  else if (isBlinking)
    BlinkCountdown(dt);
  else if (isMoving)
    FallStep(dt);
  if (!isMoving && isBouncing) Bounce(dt);
  // A wild brick joins groups in any state. One that no hit could reach, because it was still falling, goes
  // now.
  if (isBlaster == BoosterType::WILD_BRICK && isBlasterActivated && isMatched && !IsAnActiveBrick() &&
      !dropFromPot)
    Remove();
}

void GameBrickControl::Show() {
  auto object = Owner();
  object->position = place;
  object->scale = stretch;
  object->angle = tilt;
}

void GameBrickControl::Rest() {
  place = finalPosition;
  stretch = {1, 1};
  tilt = 0;
  isBouncing = false;
  Show();
}

// ---- The throw

void GameBrickControl::SetAlignment() {
  aligning = true;
  aligningFinalPosition = finalPosition;
  // The first next brick's place, seen from the bricks layer.
  aligningInitialPosition = GamePotline::Place + GamePotline::GetPosition(0).place - gci->ToScreen({0, 0});
  aligningDistanceY = (aligningFinalPosition - aligningInitialPosition).Length();
  aligningAngle = (aligningFinalPosition.x - aligningInitialPosition.x) * 8;
  place = aligningInitialPosition;
}

void GameBrickControl::ThrowStep(float dt) {
  // Far throws take longer, but always end.
  float rate = std::max(0.5f, 4.5f - 0.25f * aligningDistanceY);
  aligningLerp = std::min(1.0f, aligningLerp + dt * rate);
  Vec2 way = aligningFinalPosition - aligningInitialPosition;
  place = aligningInitialPosition +
          Vec2(way.x * std::min(1.0f, 1.1f * aligningLerp), way.y * aligningLerp * aligningLerp);
  tilt = Sin(180 * aligningLerp) * aligningAngle;
  float squash = std::abs(1 - 2 * aligningLerp) * 0.3f;
  stretch = {0.7f + squash, 1.3f - squash};
  if (aligningLerp >= 1) {
    aligning = false;
    place = aligningFinalPosition;
    stretch = {1, 1};
    tilt = 0;
    GetCorrectSibiling();
  }
  fallSpeed = MoveTowards(fallSpeed, fallSpeedMax, 50 * dt);
  Show();
}

void GameBrickControl::GrowthStep(float dt) {
  aligningLerp = std::min(1.0f, aligningLerp + 6 * dt);
  if (!isBalloon) stretch = Vec2(1, 1) * (0.7f + 0.3f * aligningLerp);
  place.y -= fallSpeed * dt;
  fallSpeed = MoveTowards(fallSpeed, fallSpeedMax, 50 * dt);
  if (aligningLerp >= 1) {
    fallingFromBubble = false;
    GetCorrectSibiling();
  }
  Show();
}

// ---- The fall

void GameBrickControl::FallStep(float dt) {
  if (!isBigBoy && !gbcBelowMe)
    for (int row = y + 1; row < gci->yF && !gbcBelowMe; row++) gbcBelowMe = gci->BrickAt(x, row);
  fallSpeed = MoveTowards(fallSpeed, fallSpeedMax, 50 * dt);
  // A negative speed first takes it a little up, away from its cell.
  float below =
      fallSpeed < 0 ? place.y - fallSpeed * dt : MoveTowards(place.y, finalPosition.y, fallSpeed * dt);
  if (gbcBelowMe && !gbcBelowMe->aligning && below < gbcBelowMe->place.y + 0.95f) {
    below = gbcBelowMe->place.y + 0.95f;
    fallSpeed = gbcBelowMe->fallSpeed * 0.95f;
  }
  place.y = below;
  stretch += Vec2(-0.1f, 0.8f) * (dt * fallSpeed / fallSpeedMax);
  if (std::abs(place.y - finalPosition.y) <= 0.001f) {
    isMoving = false;
    MoveMe(0);  // the cells below may have emptied meanwhile
    if (!isMoving) Land();
  } else if (fallSpeed == 0) {
    stretch = {1, 1};
  }
  Show();
}

void GameBrickControl::Land() {
  SetBouncing(false);
  Tell(BrickEvent::LANDED, fallSpeed > 5 && !isBalloon);
  fallSpeed = 0;
  stretch = {1, 1};
  gci->checkForMatches = true;
  if (dropFromPot) {
    dropFromPot = false;
    gci->combo = gci->comboBricks = 0;
    if (!isMatched) gci->dropLanded = true;
    LeaveFromFloor();  // in the air it could not
  }
}

void GameBrickControl::MoveMe(float bounce) {
  if (IsAnActiveBrick() || balloonInTheAir) return;
  int left = y;
  if (!isMatchedWith4OrMoreBricks) {
    bool moved = isBigBoy ? MoveMeBigBoy() : MoveMeSingle();
    if (moved && !isMoving && bounce > 0) fallSpeed = -bounce;
    isMoving |= moved;
  }
  for (int i = 0; i < SizeOf(bigBoyType).w; i++) gci->MoveBricksAbove(x + i, left);
}

bool GameBrickControl::MoveMeSingle() {
  if (isLocked) return false;
  int lowest = y;
  for (int row = y + 1; row < gci->yF; row++) {
    const GameCell& cell = gci->gameCells(x, row);
    if (cell.gbc) break;
    if (cell.isActive) lowest = row;  // others are passed through
  }
  if (lowest > y) {
    gci->gameCells(x, y).Clear();
    y = lowest;
    gci->gameCells(x, y).gbc = Ref<GameBrickControl>(this);
    finalPosition.y = -float(y) - 0.5f;
    gbcBelowMe = {};
    return true;
  }
  LeaveFromFloor();
  return false;
}

// A floor brick goes by itself once no cell of the part lies below it.
void GameBrickControl::LeaveFromFloor() {
  if (!isFloor || IsCovered() || !hit.empty()) return;
  isOnFloor = true;
  for (int row = y + 1; row < gci->h; row++) isOnFloor &= !gci->gameCells(x, row).isActive;
  if (isOnFloor) AddHit(0, x, y);
}

bool GameBrickControl::MoveMeBigBoy() {
  auto [width, height] = SizeOf(bigBoyType);
  auto self = Ref<GameBrickControl>(this);
  int lowest = y;
  for (int top = y + 1; top + height <= gci->yF; top++) {
    bool free = true, whole = true;
    for (int i = x; i < x + width; i++)
      for (int j = top; j < top + height; j++) {
        if (!gci->gameCells.Has(i, j)) {
          free = false;
          continue;
        }
        const GameCell& cell = gci->gameCells(i, j);
        free &= !cell.gbc || cell.gbc == self;
        whole &= cell.isActive;
      }
    if (!free) break;
    if (whole) lowest = top;
  }
  if (lowest == y) return false;
  for (int i = x; i < x + width; i++)
    for (int j = y; j < y + height; j++) gci->gameCells(i, j).Clear();
  y = lowest;
  for (int i = x; i < x + width; i++)
    for (int j = y; j < y + height; j++) gci->gameCells(i, j).gbc = self;
  finalPosition.y = -float(y) - 0.5f;
  gbcBelowMe = {};
  return true;
}

// ---- Landing with weight. Only the picture hops: rules read `place`.

void GameBrickControl::SetBouncing(bool byCrack) {
  bounceAngle = 0;
  bounceSpeed = 1500;
  isBouncing = true;
  bounceHeight = 0.1f;
  if (dropFromPot) {
    bounceHeight = 0.05f;
  } else if (isBubble || isBalloon) {
    bounceHeight = Chance().Range(0.15f, 0.2f);
    bounceSpeed = float(isBubble ? Chance().Range(1000, 1199) : Chance().Range(500, 799));
  }
  if (byCrack) bounceHeight += Chance().Range(0.05f, 0.15f);
}

void GameBrickControl::Bounce(float dt) {
  bounceAngle = std::min(180.0f, bounceAngle + 2 * bounceSpeed * dt);
  if (bounceAngle >= 180) {
    bounceAngle = 0;
    bounceHeight /= 10;
    isBouncing = bounceHeight >= 0.01f;
    if (isBouncing && !isBigBoy) tilt = Chance().Range(-2.0f, 2.0f);
  }
  stretch = {1, 1};
  float hop = 0;
  if (isBouncing) {
    hop = bounceHeight * Sin(bounceAngle);
    float k = Sin(2 * bounceAngle) * bounceHeight;
    if (!isIce) stretch = {1 + k, 1 - k};
  }
  Show();
  Owner()->position.y += hop;
}

void GameBrickControl::GetCorrectSibiling() {
  for (int column = x; column >= 0; column--)
    for (int row = column == x ? y + 1 : 0; row < gci->h; row++)
      if (auto below = gci->BrickAt(column, row); below && below.Get() != this) {
        Owner()->SetInFrontOf(below->Owner());
        return;
      }
  Owner()->SetFirst();
}
