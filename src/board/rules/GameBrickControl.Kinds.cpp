// Bricks with a will of their own: the simon brick, the clone, the bubble machine, the colour changer; what a
// popped bubble hands on; and blasters, those a brick carries and those that fly onto it.
#include "board/GameBrickControl.h"
#include "board/BoardLook.h"
#include "board/GameControl.h"
#include "data/state/LevelState.h"

// ---- Simon: loses the quadrant of each colour blasted beside it, and is a star blaster when all are gone

void GameBrickControl::SetSimon(int colour) {
  std::string left = std::to_string(digits);
  std::size_t at = left.find(char('0' + colour));
  if (!isSimon || at == std::string::npos || digits <= 0) return;
  left.erase(at, 1);
  digits = left.empty() ? 0 : std::stoi(left);
  Tell(BrickEvent::SIMON_LIT, colour);
  if (digits == 0) {
    isBlaster = BoosterType::STAR_BLASTER;
    Tell(BrickEvent::SIMON_DONE);
  }
}

// ---- Clone: takes the colour of a group blasted beside it; the layers behind stay

void GameBrickControl::SetCloneColor(int colour) {
  if (!isClone) return;
  isClone = false;
  if (isBigBoy) {
    bigBoyColor = colour;
    digits = digits / 10 * 10 + colour;
  } else {
    int unit = 1;
    while (digits / unit >= 10) unit *= 10;
    digits = digits % unit + colour * unit;
    color = colour;
  }
  Tell(BrickEvent::CLONE_COLOURED, colour);
}

// ---- Bubble machine: a new bubble for each group blasted beside it

void GameBrickControl::BubbleMachineHit() {
  if (bubbleMachineCounter < 1) return;
  digits = --bubbleMachineCounter;
  bubbleMachineReleasingBubbles++;
}

// Several releases at once make one bubble with a brick of as many layers.
void GameBrickControl::BubbleMachine() {
  int colours = 0;
  for (; bubbleMachineReleasingBubbles > 0; bubbleMachineReleasingBubbles--)
    colours = colours * 10 + BubbleMachineSetNewBubble();
  SetBouncing(false);
  Tell(BrickEvent::MACHINE_RELEASED, bubbleMachineCounter);
  auto item = std::make_shared<GameRiseAndDrop>(colours, true, false, false);
  item->scale = 0.4f;
  gci->Release(item, *this);
}

int GameBrickControl::BubbleMachineSetNewBubble() {
  std::string colours = gci->_gamePotline->validColorsString;
  if (colours.empty()) colours = levelState.currentLevelPart->colorString;
  int colour =
      colours.empty() ? 1 : colours[std::size_t(gci->chance.Range(0, int(colours.size()) - 1))] - '0';
  if (gci->chance.Range(0.0f, 1.0f) <= 0.5f) return colour;
  if (gci->levelHasWhites && gci->levelHasClones) return gci->chance.Range(8, 9);
  return gci->levelHasWhites ? 8 : gci->levelHasClones ? 9 : colour;
}

// ---- Colour changer

bool GameBrickControl::ShouldCCBrickChangeColour() const { return !IsCovered(); }

void GameBrickControl::SetCCBrickColour(int colourIndex) {
  if (!Owner()->ActiveInTree() || colourIndex == color || !ShouldCCBrickChangeColour()) return;
  digits = color = colourIndex;
  Tell(BrickEvent::COLOUR_CHANGED, colourIndex);
}

// ---- What a brick out of a bubble brings along

void GameBrickControl::SetRiseAndDropSpecials(GameRiseAndDrop& rad) const {
  rad.isChain = isChain;
  rad.isIce = isIce, rad.isIceDouble = isIceDouble, rad.isIceTriple = isIceTriple;
  rad.isWood = isWood, rad.isWoodFull = isWoodFull;
  rad.isColourChanger = hasRing;
}

void GameBrickControl::AppendRiseAndDropSpecials(const GameRiseAndDrop& rad) {
  auto lay = [this](bool there, std::string_view letters) {
    if (there && alphas.find(letters) == std::string::npos) alphas += letters;
  };
  lay(rad.isWood || rad.isWoodFull, rad.isWoodFull ? "jj" : "j");
  lay(rad.isChain, "c");
  lay(rad.isIce, rad.isIceTriple ? "iii" : rad.isIceDouble ? "ii" : "i");
  lay(rad.isColourChanger, "t");
}

// ---- Blasters

// Called for each brick of a match; a wild brick is in several matches at once, and its effect grows with
// them.
void GameBrickControl::SetBricksMatchedWithCount(int bricksMatched, int wildBricksMatched) {
  if (_matchedWithBricksCount == wildBricksMatched) return;
  _matchedWithBricksCount = bricksMatched + std::max(0, _matchedWithBricksCount - 1);
}

int GameBrickControl::GetLocateBlasterColor() {
  for (int candidate : {color, isBubble && innerBubbleList.size() == 1 ? innerBubbleList[0] : 0,
                        isBalloon ? balloonColor : whiteColor})
    if (candidate >= 1 && candidate <= 5) return candidate;
  const std::string& colours = levelState.currentLevelPart->colorString;
  return colours.empty() ? 1 : colours[std::size_t(gci->chance.Range(0, int(colours.size()) - 1))] - '0';
}

// A new brick takes its place: the blaster with the same layers behind it, still locked and chained. Nothing
// else is kept, and what a bubble or jar held is gone.
void GameBrickControl::SetLocateBlaster(BoosterType type, int newcolor) {
  int code = newcolor < 0 ? GetLocateBlasterColor() : newcolor;
  for (int layer : multiBricks) code = code * 10 + layer;
  std::string letters = isLocked ? "l" : "";
  if (isChain) letters += "c";
  if (balloonInTheAir && !isLocked) letters += "l";  // it stays where the balloon hung
  if (isWood) Tell(BrickEvent::WOOD_BROKE);
  if (isBubble) Tell(BrickEvent::BUBBLE_POPPED);
  if (hasBalloon) Tell(BrickEvent::BALLOON_POPPED);
  Tell(BrickEvent::TURNED_TO_BLASTER);
  if (dropFromPot) gci->dropLanded = true;
  auto board = gci;
  auto old = Owner();
  auto brick = board->CreateBrick(x, y, code, letters, SpawnType::NONE, type);
  if (brick) brick->Owner()->SetInFrontOf(old);
  Destroy(old);
  board->checkForMatches = true;
}
