// The cell code, and how a brick enters the board.
//
//   letters  g big (excludes all others)   k cleared beside its colour only   j wood, jj full wood   c chain
//            i, ii, iii ice   l locked   b bubble, bb double bubble   s simon   p jar   m bubble machine
//            d balloon   z coin   t colour changer   f shield (with v: up and down)
//   digits   1-5 colour, 6 floor, 7 armor, 8 white, 9 clone; from 11 on one digit a layer, front first.
//            For kinds of their own: what is inside, or a counter. -1: no number
#include "board/GameBrickControl.h"

#include "board/BoardLook.h"
#include "board/GameControl.h"

static const Register<GameBrickControl> type;

// In the order of BigBoyType.
static constexpr BigBoySize bigBoySizes[] = {{1, 1}, {2, 2}, {2, 1}, {1, 2}, {4, 1}, {3, 1}, {1, 3}};

BigBoySize SizeOf(BigBoyType type) { return bigBoySizes[int(type)]; }

static BigBoyType BigBoyOfSize(int columnsAndRows) {
  for (int i = 1; i < int(std::size(bigBoySizes)); i++)
    if (columnsAndRows == 10 * bigBoySizes[i].w + bigBoySizes[i].h) return BigBoyType(i);
  return BigBoyType::_2x1;
}

// A layer, or a brick in a bubble or jar, of colour 0 could never be cleared: 102 reads as 12, 10 as 1.
static int WithoutZeros(int digits) {
  int result = 0;
  for (int unit = 1; digits > 0; digits /= 10)
    if (digits % 10) result += digits % 10 * unit, unit *= 10;
  return result;
}

static std::vector<int> DigitsFromLast(int number) {
  std::vector<int> digits;
  for (; number > 0; number /= 10) digits.push_back(number % 10);
  return digits;
}

void GameBrickControl::Init(GameControl& board, int x_, int y_, int digits_, std::string alphas_,
                            SpawnType spawn, BoosterType blaster, const GameRiseAndDrop* rad) {
  gci = Ref<GameControl>(board);
  x = x_, y = y_;
  digits = digits_;
  alphas = std::move(alphas_);
  isBlaster = blaster;
  dropFromPot = spawn == SpawnType::POT;
  if (rad) AppendRiseAndDropSpecials(*rad);
  ReadLetters();
  if (!isBigBoy) ReadColor();
  finalPosition = place = {float(x) + 0.5f, -float(y) - 0.5f};
  if (!HasPieces()) return;

  auto [width, height] = SizeOf(bigBoyType);
  for (int i = 0; i < width; i++)
    for (int j = 0; j < height; j++) {
      if (!board.gameCells.Has(x + i, y + j)) continue;
      GameCell& cell = board.gameCells(x + i, y + j);
      if (isBigBoy && cell.gbc) Destroy(cell.gbc->Owner());  // a brick in a cell that the level covers
      cell.gbc = Ref<GameBrickControl>(this);
    }
  if (isBalloon && spawn != SpawnType::RISE_AND_DROP && y < board.h - 1) {
    const GameCell& below = board.gameCells(x, y + 1);
    balloonInTheAir = below.isActive && !below.gbc;
  }
  Enter(spawn);
  Show();
  Tell(BrickEvent::MADE, int(spawn));
  // A plain blaster takes the colour of its brick; the others look the same on any.
  if (isBlaster != BoosterType::NONE && (color >= 1 || isBlaster > BoosterType::STAR_BLASTER))
    Tell(BrickEvent::BLASTER_SHOWN);
}

void GameBrickControl::ReadLetters() {
  auto has = [this](std::string_view letters) { return alphas.find(letters) != std::string::npos; };
  if (has("g")) {
    isBigBoy = hasBigBody = true;
    int size = digits;
    if (digits > 99) {
      bigBoyColor = digits % 10;
      isClone = bigBoyColor == 9;
      size = digits / 10;
    }
    bigBoyType = BigBoyOfSize(size);
    score = 0;
    return;
  }
  isWhiteColor = has("k");
  isWood = has("j"), isWoodFull = has("jj");
  isChain = has("c");
  isIce = has("i"), isIceDouble = has("ii"), isIceTriple = has("iii");
  isLocked = has("l");
  isBubble = has("b"), isDoubleBubble = has("bb");
  isSimon = has("s");
  isPotter = has("p");
  isBubbleMachine = has("m");
  isBalloon = has("d");
  isCoin = has("z");
  isColourChanger = hasRing = has("t");
  isShielded = hasShield = has("f");
  if (isShielded) ShieldType = has("v") ? Shield::Vertical : Shield::Horizontal;
}

void GameBrickControl::ReadColor() {
  if (!isBalloon && !isBubbleMachine) digits = digits > 9 ? WithoutZeros(digits) : digits;
  color = 0;
  if (isBalloon) {
    balloonColor = digits;
    hasBalloon = true;
  } else if (isBubbleMachine) {
    bubbleMachineCounter = std::max(0, digits);
    hasBody = true;
  } else if (isCoin) {
    score = 0;
    hasBody = true;
  } else if (isSimon) {
    if (digits < 0) digits = 1234;
    score = 4;
    hasBody = true;
  } else if (isPotter) {
    potterColor = DigitsFromLast(digits);
  } else if (isBubble) {
    innerBubbleList = DigitsFromLast(digits);
  } else if (isWhiteColor) {
    whiteColor = std::clamp(digits, 1, 5);
    hasBody = true;
  } else if (isColourChanger || isShielded) {
    color = digits = std::clamp(digits, 1, 5);
    hasBody = true;
  } else if (digits > 0) {
    int front = digits;
    for (; front > 10; front /= 10) multiBricks.insert(multiBricks.begin(), front % 10);
    isFloor = front == 6, isArmor = front == 7, isWhite = front == 8, isClone = front == 9;
    color = front <= 5 ? front : 0;
    hasBody = true;
  }
}

void GameBrickControl::Enter(SpawnType spawn) {
  switch (spawn) {
    case SpawnType::NONE:
      if (!isBigBoy) tilt = Chance().Range(-2.0f, 2.0f);
      break;
    case SpawnType::POT:
      isMoving = true;
      MoveMeSingle();
      SetAlignment();
      break;
    case SpawnType::TUTORIAL:
      isMoving = true;
      MoveMeSingle();
      fallSpeed = gci->chance.Range(0.0f, 5.0f);
      place.y = -float(gci->yI) + 3;
      break;
    case SpawnType::RISE_AND_DROP:
      fallingFromBubble = isMoving = true;
      MoveMeSingle();
      place.y = -float(gci->yI) + 0.15f;
      if (!isBalloon) stretch = {0.7f, 0.7f};
      break;
    case SpawnType::BIGBOY_BREAK: isBlinking = isBigBoyBreak = true; break;
  }
}

bool GameBrickControl::HasPieces() const {
  return hasBody || hasBigBody || hasBalloon || isBubble || isPotter || isChain || isIce || isWood ||
         !multiBricks.empty();
}

bool GameBrickControl::Covers(int column, int row) const {
  auto [width, height] = SizeOf(bigBoyType);
  return column >= x && column < x + width && row >= y && row < y + height;
}

void GameBrickControl::Tell(BrickEvent event, int value) { gci->Look().OnBrick(*this, event, value); }

void GameBrickControl::Bind(Fields&) {}
