#include "fx/PlokBricksConfigurator.h"

#include "data/DataManager.h"
#include "data/state/LevelState.h"
#include "data/state/LooksState.h"
#include "data/state/ProgressState.h"
#include "engine/Fields.h"

static const RegisterData<PlokBricksConfigurator> type;

using C = PlokBricksConfigurator;

void PlokBoardSprites::Bind(Fields& f) { f("center", center)("corners", corners)("borders", borders); }

void PlokBricksConfigurator::Bind(Fields& f) {
  // clang-format off
  f("sprIngameBlueButton", sprIngameBlueButton)("sprIngameGreenPlusButton", sprIngameGreenPlusButton)
   ("sprUndoButton", sprUndoButton)("sprUndoIcon", sprUndoIcon)
   ("sprIngameCombinationL", sprIngameCombinationL)("sprIngameCombinationZ", sprIngameCombinationZ)
   ("sprIngameCombinationT", sprIngameCombinationT)("sprIngameCombinationI", sprIngameCombinationI)
   ("sprIngameCombinationO", sprIngameCombinationO)("sprIngameCombination5", sprIngameCombination5)
   ("sprIngameBlasterMatch", sprIngameBlasterMatch)("sprRed", sprRed)("sprYellow", sprYellow)
   ("sprBlue", sprBlue)("sprGreen", sprGreen)("sprOrange", sprOrange)("sprPurple", sprPurple)
   ("sprFloor", sprFloor)("sprArmor", sprArmor)("sprWhite", sprWhite)("sprClone", sprClone)
   ("sprLocked", sprLocked)("sprCoin", sprCoin)("sprColourChanger", sprColourChanger)
   ("sprVerticalShield", sprVerticalShield)("sprHorizontalShield", sprHorizontalShield)
   ("sprShadow", sprShadow)("sprBubble", sprBubble)("sprBubbleDouble", sprBubbleDouble)
   ("sprBubbleExplode", sprBubbleExplode)("sprWood", sprWood)("sprWoodFull", sprWoodFull)
   ("sprWoodChunk", sprWoodChunk)("sprWoodChunkUL", sprWoodChunkUL)("sprWoodChunkUR", sprWoodChunkUR)
   ("sprWoodChunkDL", sprWoodChunkDL)("sprWoodChunkDR", sprWoodChunkDR)("sprIce", sprIce)
   ("sprIceWithInnerBrick", sprIceWithInnerBrick)("sprIceDouble", sprIceDouble)
   ("sprIceTriple", sprIceTriple)("sprIceChunk", sprIceChunk)("sprIceChunkUL", sprIceChunkUL)
   ("sprIceChunkUR", sprIceChunkUR)("sprIceChunkDL", sprIceChunkDL)("sprIceChunkDR", sprIceChunkDR)
   ("sprChain", sprChain)("sprChainChunkUL", sprChainChunkUL)("sprChainChunkUR", sprChainChunkUR)
   ("sprChainChunkDL", sprChainChunkDL)("sprChainChunkDR", sprChainChunkDR)
   ("sprChainChunkLock", sprChainChunkLock)("sprRowBlasterRed", sprRowBlasterRed)
   ("sprRowBlasterYellow", sprRowBlasterYellow)("sprRowBlasterBlue", sprRowBlasterBlue)
   ("sprRowBlasterGreen", sprRowBlasterGreen)("sprRowBlasterOrange", sprRowBlasterOrange)
   ("sprRowBlasterPurple", sprRowBlasterPurple)("sprStarBlasterRed", sprStarBlasterRed)
   ("sprStarBlasterYellow", sprStarBlasterYellow)("sprStarBlasterBlue", sprStarBlasterBlue)
   ("sprStarBlasterGreen", sprStarBlasterGreen)("sprStarBlasterOrange", sprStarBlasterOrange)
   ("sprStarBlasterPurple", sprStarBlasterPurple)("sprColumnBlasterRed", sprColumnBlasterRed)
   ("sprColumnBlasterYellow", sprColumnBlasterYellow)("sprColumnBlasterBlue", sprColumnBlasterBlue)
   ("sprColumnBlasterGreen", sprColumnBlasterGreen)("sprColumnBlasterOrange", sprColumnBlasterOrange)
   ("sprColumnBlasterPurple", sprColumnBlasterPurple)("sprWildBrick", sprWildBrick)
   ("sprBombRowBlaster", sprBombRowBlaster)("sprBombColBlaster", sprBombColBlaster)
   ("sprBombStarBlaster", sprBombStarBlaster)("sprRainbowBlasterRow", sprRainbowBlasterRow)
   ("sprRainbowBlasterCol", sprRainbowBlasterCol)("sprRainbowBlasterStar", sprRainbowBlasterStar)
   ("sprBlaster3Ray", sprBlaster3Ray)("sprWhiteRed", sprWhiteRed)("sprWhiteYellow", sprWhiteYellow)
   ("sprWhiteBlue", sprWhiteBlue)("sprWhiteGreen", sprWhiteGreen)("sprWhiteOrange", sprWhiteOrange)
   ("sprWhitePurple", sprWhitePurple)("sprWhiteCap", sprWhiteCap)("sprBigBoy21White", sprBigBoy21White)
   ("sprBigBoy21Clone", sprBigBoy21Clone)("sprBigBoy21Red", sprBigBoy21Red)
   ("sprBigBoy21Yellow", sprBigBoy21Yellow)("sprBigBoy21Blue", sprBigBoy21Blue)
   ("sprBigBoy21Green", sprBigBoy21Green)("sprBigBoy21Orange", sprBigBoy21Orange)
   ("sprBigBoy21Purple", sprBigBoy21Purple)("sprBigBoy12White", sprBigBoy12White)
   ("sprBigBoy12Clone", sprBigBoy12Clone)("sprBigBoy12Red", sprBigBoy12Red)
   ("sprBigBoy12Yellow", sprBigBoy12Yellow)("sprBigBoy12Blue", sprBigBoy12Blue)
   ("sprBigBoy12Green", sprBigBoy12Green)("sprBigBoy12Orange", sprBigBoy12Orange)
   ("sprBigBoy12Purple", sprBigBoy12Purple)("sprBigBoy22White", sprBigBoy22White)
   ("sprBigBoy31White", sprBigBoy31White)("sprBigBoy13White", sprBigBoy13White)
   ("sprBigBoy41White", sprBigBoy41White)("sprSimonOff", sprSimonOff)("sprSimonOn", sprSimonOn)
   ("sprSimonRed", sprSimonRed)("sprSimonYellow", sprSimonYellow)("sprSimonBlue", sprSimonBlue)
   ("sprSimonGreen", sprSimonGreen)("sprBubbleMachineOn", sprBubbleMachineOn)
   ("sprBubbleMachineOff", sprBubbleMachineOff)("sprBalloonBlack", sprBalloonBlack)
   ("sprBalloonWhite", sprBalloonWhite)("sprBalloonRed", sprBalloonRed)
   ("sprBalloonYellow", sprBalloonYellow)("sprBalloonBlue", sprBalloonBlue)
   ("sprBalloonGreen", sprBalloonGreen)("sprBalloonOrange", sprBalloonOrange)
   ("sprBalloonPurple", sprBalloonPurple)("sprBalloonChunk", sprBalloonChunk)
   ("sprPotterBack", sprPotterBack)("sprPotterFront", sprPotterFront)("sprPotterCap", sprPotterCap)
   ("sprNo0", sprNo0)("sprNo1", sprNo1)("sprNo2", sprNo2)("sprNo3", sprNo3)("sprNo4", sprNo4)
   ("sprNo5", sprNo5)("sprNo6", sprNo6)("sprNo7", sprNo7)("sprNo8", sprNo8)("sprNo9", sprNo9)
   ("sprHaloBrick", sprHaloBrick)("sprHalo", sprHalo)("sprHalo2", sprHalo2)("sprHaloDashed", sprHaloDashed)
   ("sprHaloDotted", sprHaloDotted)("sprHaloRays", sprHaloRays)("sprHaloDense", sprHaloDense)
   ("sprHaloBlast", sprHaloBlast)("sprCircle", sprCircle)("sprElipse", sprElipse)
   ("sprStarWhite", sprStarWhite)("sprComet", sprComet)("sprSpark", sprSpark)("sprHit", sprHit)
   ("sprBombColBlasterHigResIcon", sprBombColBlasterHigResIcon)
   ("sprBombStarBlasterHigResIcon", sprBombStarBlasterHigResIcon)
   ("sprBombRowBlasterHigResIcon", sprBombRowBlasterHigResIcon)
   ("sprWildBrickHigResIcon", sprWildBrickHigResIcon)("sprHeartHigResIcon", sprHeartHigResIcon)
   ("sprHeartInfiniteHigResIcon", sprHeartInfiniteHigResIcon)("sprBatteryHigResIcon", sprBatteryHigResIcon)
   ("sprBatteryInfiniteHigResIcon", sprBatteryInfiniteHigResIcon)("sprUndoHigResIcon", sprUndoHigResIcon)
   ("sprCoinHigResIcon", sprCoinHigResIcon)("sprMysteryBox", sprMysteryBox)("sprBattery", sprBattery)
   ("sprBatteryInfinite", sprBatteryInfinite)
   ("sprBatteryInfiniteIconOverlay", sprBatteryInfiniteIconOverlay)("sprsadPlokie", sprsadPlokie);
  // clang-format on
  f("plokBoardSprites", plokBoardSprites);
}

void PlokBricksConfigurator::OnLoad() {
  Layout layout;
  Fields fields(layout, this);
  Bind(fields);
  for (auto& f : layout.fields) {
    if (f.type != TypeOf<SpriteRef>()) continue;
    auto& sprite = *static_cast<SpriteRef*>(f.In(this));
    if (!sprite) sprite = Sprite::Load(f.name);
  }
}

// ---- The palette

namespace {

// By the parity of the level: the slots of colours 1 to 5.
constexpr int colorIndexSet[2][5] = {{1, 2, 3, 4, 6}, {1, 2, 3, 4, 5}};
constexpr int FirstLevelWithRotation = 16;

using Row = SpriteRef C::*[6];  // by slot: red, yellow, blue, green, orange, purple
constexpr Row Plain = {&C::sprRed, &C::sprYellow, &C::sprBlue, &C::sprGreen, &C::sprOrange, &C::sprPurple};
constexpr Row White = {&C::sprWhiteRed,   &C::sprWhiteYellow, &C::sprWhiteBlue,
                       &C::sprWhiteGreen, &C::sprWhiteOrange, &C::sprWhitePurple};
constexpr Row RowBlasters = {&C::sprRowBlasterRed,   &C::sprRowBlasterYellow, &C::sprRowBlasterBlue,
                             &C::sprRowBlasterGreen, &C::sprRowBlasterOrange, &C::sprRowBlasterPurple};
constexpr Row StarBlasters = {&C::sprStarBlasterRed,   &C::sprStarBlasterYellow, &C::sprStarBlasterBlue,
                              &C::sprStarBlasterGreen, &C::sprStarBlasterOrange, &C::sprStarBlasterPurple};
constexpr Row ColumnBlasters = {&C::sprColumnBlasterRed,    &C::sprColumnBlasterYellow,
                                &C::sprColumnBlasterBlue,   &C::sprColumnBlasterGreen,
                                &C::sprColumnBlasterOrange, &C::sprColumnBlasterPurple};
constexpr Row Balloons = {&C::sprBalloonRed,   &C::sprBalloonYellow, &C::sprBalloonBlue,
                          &C::sprBalloonGreen, &C::sprBalloonOrange, &C::sprBalloonPurple};
constexpr Row Big21 = {&C::sprBigBoy21Red,   &C::sprBigBoy21Yellow, &C::sprBigBoy21Blue,
                       &C::sprBigBoy21Green, &C::sprBigBoy21Orange, &C::sprBigBoy21Purple};
constexpr Row Big12 = {&C::sprBigBoy12Red,   &C::sprBigBoy12Yellow, &C::sprBigBoy12Blue,
                       &C::sprBigBoy12Green, &C::sprBigBoy12Orange, &C::sprBigBoy12Purple};

SpriteRef Slot(const C& c, const Row& row, int slot) {
  return slot >= 1 && slot <= 6 ? c.*row[slot - 1] : nullptr;
}
bool IsColour(int c) { return c >= 1 && c <= 5; }

}  // namespace

int C::GetColorIndex(int color) const {
  if (!IsColour(color)) return color;
  if (progressState.worldLevelNum < FirstLevelWithRotation || !levelState.currentLevel)
    return colorIndexSet[1][color - 1];
  auto& level = *levelState.currentLevel;
  int a = level.num % 2, k = color - 1;
  if (levelState.isLevelExtra && !level.simonColorsNeeded) {
    int levels = int(DataManager::Instance()->levelList.size());
    int s = 1 + (progressState.cups >= 1 ? levels / progressState.cups : 0);
    k = (k + s) % 5;
    a = (a + s) % 2;
  }
  int slot = colorIndexSet[a][k];
  return slot == level.alternateColor ? colorIndexSet[1 - a][4] : slot;
}

Color C::GetColor(int color) const {
  auto& colors = looksState.bricksColorsArray;
  return colors[std::size_t(std::clamp(GetColorIndex(color), 0, int(colors.size()) - 1))];
}

SpriteRef C::GetAtlasSpriteFromColor(int color) const {
  int c = color % 10;
  if (IsColour(c)) return Slot(*this, Plain, GetColorIndex(c));
  return c == 6 ? sprFloor : c == 7 ? sprArmor : c == 8 ? sprWhite : c == 9 ? sprClone : nullptr;
}

SpriteRef C::GetAtlasWhiteColorSpriteFromColor(int color) const {
  return Slot(*this, White, GetColorIndex(color % 10));
}

SpriteRef C::GetAtlasBlasterSpriteFromColor(int color, BoosterType type) const {
  int slot = GetColorIndex(color % 10);
  switch (type) {
    case BoosterType::RAINBOW_ROW_BLASTER: return sprBombRowBlaster;
    case BoosterType::RAINBOW_COL_BLASTER: return sprBombColBlaster;
    case BoosterType::RAINBOW_STAR_BLASTER: return sprBombStarBlaster;
    case BoosterType::WILD_BRICK: return sprWildBrick;
    case BoosterType::ROW_BLASTER: return Slot(*this, RowBlasters, slot);
    case BoosterType::STAR_BLASTER: return Slot(*this, StarBlasters, slot);
    default: return Slot(*this, ColumnBlasters, slot);
  }
}

SpriteRef C::GetAtlasBalloonSpriteFromColor(int color) const {
  int c = color % 10;
  if (IsColour(c)) return Slot(*this, Balloons, GetColorIndex(c));
  return c == 8 ? sprBalloonWhite : c == 7 ? sprBalloonBlack : nullptr;
}

SpriteRef C::GetAtlasBigBoySpriteFromColor(int color, BigBoyType type) const {
  bool wide = type == BigBoyType::_2x1;
  int c = color % 10;
  if (IsColour(c)) return Slot(*this, wide ? Big21 : Big12, GetColorIndex(c));
  if (c == 9) return wide ? sprBigBoy21Clone : sprBigBoy12Clone;
  return c == 0 || c == 8 ? (wide ? sprBigBoy21White : sprBigBoy12White) : nullptr;
}

SpriteRef C::GetAtlasSpriteNo(int number) const {
  constexpr SpriteRef C::*numbers[] = {&C::sprNo0, &C::sprNo1, &C::sprNo2, &C::sprNo3, &C::sprNo4,
                                       &C::sprNo5, &C::sprNo6, &C::sprNo7, &C::sprNo8, &C::sprNo9};
  return number >= 0 && number <= 9 ? this->*numbers[number] : nullptr;
}
