// What one hit does to a brick. The board queues a hit with a delay; when it lands it strips one layer, in
// the order of ShowHitEffects, and the brick blinks for a quarter of a second. Then it is looked at again:
// what has no piece left is removed and the bricks above fall, the rest may fall itself.
#include "board/GameBrickControl.h"
#include "board/BoardLook.h"
#include "board/GameControl.h"
#include "board/LevelScreen.h"

static void Erase(std::string& letters, char letter, int count = 100) {
  for (std::size_t at; count-- > 0 && (at = letters.find(letter)) != std::string::npos;) letters.erase(at, 1);
}

// 123 reads as 23. A single digit stays.
static int WithoutLeadingDigit(int digits) {
  int unit = 1;
  while (digits / unit >= 10) unit *= 10;
  return unit == 1 ? digits : digits % unit;
}

void GameBrickControl::AddHit(float delay, int column, int row) {
  if (isMoving || dropFromPot) return;
  if (!HasPieces() && !isMatchedWith4OrMoreBricks) return;
  hit.push_back({delay, column, row});
}

void GameBrickControl::HitCountdown(float dt) {
  for (std::size_t i = hit.size(); i-- > 0;) {
    if ((hit[i].delay -= dt) > 0) continue;
    hit.erase(hit.begin() + std::ptrdiff_t(i));
    isBlinking = true;
    blinkingTimer = 0;
    if (!HasPieces() && !isMatchedWith4OrMoreBricks) continue;
    isBigBoyBreak = false;
    Tell(BrickEvent::HIT);
    CheckCreateBlast();
    ShowHitEffects();
    isMatched = false;
  }
}

void GameBrickControl::BlinkCountdown(float dt) {
  if ((blinkingTimer += dt) < blinkingTimerMax) return;
  isBlinking = false;
  if (isBigBoyBreak)
    MoveMe(0);
  else
    DestroyMeCheck();
}

// The cells that a blaster sweeps are the board's business; here it only fires.
void GameBrickControl::CheckCreateBlast() {
  if (isBlaster == BoosterType::NONE || isChain) return;
  BoosterType fired = isBlaster;
  isBlaster = BoosterType::NONE;
  Tell(BrickEvent::BLASTER_FIRED, int(fired));
}

void GameBrickControl::ShowHitEffects() {
  if (hasBigBody) return ShowBigBoyHitEffects();
  if (isChain) return ShowChainHitEffects();
  if (isBubble) return ShowBubbleHitEffects();
  if (hasBalloon) {
    bool popped = balloonHit;
    ShowBalloonHitEffect();
    if (!popped) return;
  }
  if (isLocked && !isBubbleMachine && !isIceDouble) {
    Erase(alphas, 'l');
    isLocked = false;
  }
  if (isPotter) {
    Erase(alphas, 'p');
    digits = 0;
    isPotter = false;
    Tell(BrickEvent::JAR_OPENED);
    gci->OpenJar(std::exchange(potterColor, {}), BoosterType::NONE, gci->ToScreen(place));
    return;
  }
  if (isIce) return ShowIceHitEffects();
  if (isWood) return ShowWoodHitEffects();
  if (hasRing || hasShield) {
    hasRing = hasShield = false;
    Tell(BrickEvent::COVER_GONE);
  }
  if (isFloor && !isOnFloor) return;  // it leaves only from the floor
  if (hasBody) DropBody();
  if (score > 0) gci->ScorePopup(std::exchange(score, 0), gci->ToScreen(place), 0.1f);
  if (!multiBricks.empty()) ShowNextLayer();
  isMatchedWith4OrMoreBricks = false;
}

void GameBrickControl::DropBody() {
  hasBody = false;
  if (isCoin) {
    gci->Screen().CountBonusCoins(1);
    Tell(BrickEvent::COIN_TAKEN);
    return;
  }
  Tell(BrickEvent::BODY_FELL, isFloor ? 6 : isArmor ? 7 : isWhite ? 8 : isClone ? 9 : color);
}

void GameBrickControl::ShowNextLayer() {
  int next = multiBricks.front();
  multiBricks.erase(multiBricks.begin());
  digits = WithoutLeadingDigit(digits);
  score = 1;
  color = next <= 5 ? next : 0;
  isFloor = next == 6, isArmor = next == 7, isWhite = next == 8, isClone = next == 9;
  hasBody = true;
  Tell(BrickEvent::LAYER_SHOWN);
}

// ---- Big bricks break into one brick a cell

void GameBrickControl::ShowBigBoyHitEffects() {
  hasBigBody = false;
  Tell(BrickEvent::BIG_BROKE);
  auto [width, height] = SizeOf(bigBoyType);
  for (int row = y; row < y + height; row++)
    for (int i = x; i < x + width; i++) CreateBigBoyChunk(i, row);
}

// The piece takes over the cell, and the hits that were aimed at it.
void GameBrickControl::CreateBigBoyChunk(int column, int row) {
  auto piece = gci->CreateBrick(column, row, bigBoyColor ? bigBoyColor : 8, "", SpawnType::BIGBOY_BREAK,
                                BoosterType::NONE);
  if (!piece) return;
  piece->Owner()->SetInFrontOf(Owner());
  piece->SetBouncing(true);
  for (const Hit& h : hit)
    if (h.x == column && h.y == row) piece->AddHit(h.delay, column, row);
}

// ---- What lies over a brick

void GameBrickControl::ShowChainHitEffects() {
  Erase(alphas, 'c');
  isChain = false;
  SetBouncing(true);
  Tell(BrickEvent::CHAIN_BROKE);
}

void GameBrickControl::ShowIceHitEffects() {
  int left = isIceTriple ? 2 : isIceDouble ? 1 : 0;
  Erase(alphas, 'i', left ? 1 : 100);
  isIceTriple = false;
  isIceDouble = left == 2;
  isIce = left > 0;
  if (left) SetBouncing(true);
  Tell(BrickEvent::ICE_BROKE, left);
}

void GameBrickControl::ShowWoodHitEffects() {
  Erase(alphas, 'j');
  isWood = isWoodFull = false;
  Tell(BrickEvent::WOOD_BROKE);
}

// ---- Bubbles and balloons: what they hold rises and drops back in from above

void GameBrickControl::ShowBubbleHitEffects() {
  isBubble = false;
  Erase(alphas, 'b');  // a cover that stays is all that an undo brings back
  digits = -1;
  Tell(BrickEvent::BUBBLE_POPPED);
  if (innerBubbleList.empty() && score > 0)
    gci->ScorePopup(std::exchange(score, 0), gci->ToScreen(place), 0.1f);
  for (std::size_t i = 0; i < innerBubbleList.size(); i++) {
    auto item = std::make_shared<GameRiseAndDrop>(innerBubbleList[i], true, isDoubleBubble, false);
    if (i + 1 == innerBubbleList.size()) {
      // The last one takes along what lay over the bubble.
      SetRiseAndDropSpecials(*item);
      isIce = isIceDouble = isIceTriple = isWood = isWoodFull = hasRing = false;
    }
    gci->Release(item, *this);
  }
  innerBubbleList.clear();
}

void GameBrickControl::ShowBalloonHitEffect() {
  hasBalloon = balloonInTheAir = false;
  Erase(alphas, 'd');
  digits = -1;
  Tell(balloonHit ? BrickEvent::BALLOON_POPPED : BrickEvent::BALLOON_ROSE);
  isBalloon = false;  // a cover that stays is no balloon, and needs no colour
  const int colour = std::exchange(balloonColor, 0);
  if (!balloonHit) gci->Release(std::make_shared<GameRiseAndDrop>(colour, false, false, true), *this);
}

// ---- The end of a brick

void GameBrickControl::DestroyMeCheck() {
  gci->checkForMatches = true;
  if (HasPieces())
    MoveMe(0);
  else
    Remove();
}

// Frees every cell it still holds (a broken big brick has handed its cells to its pieces); what stands above
// falls.
void GameBrickControl::Remove() {
  auto self = Ref<GameBrickControl>(this);
  auto board = gci;
  auto [width, height] = SizeOf(bigBoyType);
  bool held[GameControl::MaxColumns] = {};
  for (int i = 0; i < width; i++)
    for (int row = y; row < y + height; row++)
      if (board->gameCells.Has(x + i, row) && board->gameCells(x + i, row).gbc == self) {
        board->gameCells(x + i, row).Clear();
        held[i] = true;
      }
  isMoving = isBouncing = false;
  isBlaster = BoosterType::NONE;
  hit.clear();
  board->checkForMatches = true;
  int top = y, left = x;
  Destroy(Owner());  // this object lives on until the end of the frame
  for (int i = 0; i < width; i++)
    if (held[i]) board->MoveBricksAbove(left + i, top + height);
}
