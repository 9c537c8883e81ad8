#include "fx/AtlasGUI2.h"

#include "data/state/LooksState.h"
#include "engine/Log.h"

namespace {

using S = AtlasGUI2Sprites;
struct Place {
  std::size_t position;
  SpriteRef S::*sprite;
};
// clang-format off
constexpr Place Places[] = {
    {5, &S::sprGreenCheckedButton}, {6, &S::sprGreenPlusButton},
    {7, &S::sprBlueButton}, {19, &S::sprShareIOS},
    {23, &S::sprHeart}, {24, &S::sprCoin}, {27, &S::sprHeartInfiniteOverlay}, {35, &S::sprSunrays},
    {40, &S::sprCoins}, {45, &S::sprMoves}, {47, &S::sprNotificationsOff}, {48, &S::sprNotificationsOn},
    {51, &S::sprHeartInfinite}, {53, &S::sprBox}, {54, &S::sprBoxFull},
    {55, &S::sprBoxEmpty}, {56, &S::sprBoxFront},
    {57, &S::spr3StarsLevel}, {60, &S::sprMonumentChestClosed},
    {62, &S::sprStarShine0}, {63, &S::sprStarShine1}, {64, &S::sprStarShine2}, {65, &S::sprStarShine3},
    {66, &S::sprStarShine4}, {67, &S::sprStarShine5}, {68, &S::sprStarShine6},
    {69, &S::sprHaloBlast}, {70, &S::sprHaloRays}, {71, &S::sprFace}, {72, &S::sprPlokie},
    {80, &S::sprBaseDone}, {81, &S::sprBase}, {82, &S::sprBaseDoneHardLevel}, {83, &S::sprBaseHardLevel},
    {84, &S::sprChestLeftClosed}, {85, &S::sprChestLeftOpen1}, {86, &S::sprChestLeftOpen2},
    {87, &S::sprChestLeftOpen3}, {88, &S::sprChestLeftOpen4}, {89, &S::sprChestLeftOpen5},
    {90, &S::sprChestRightClosed}, {91, &S::sprChestRightOpen1}, {92, &S::sprChestRightOpen2},
    {93, &S::sprChestRightOpen3}, {94, &S::sprChestRightOpen4}, {95, &S::sprChestRightOpen5},
    {105, &S::sprRowBlaster}, {106, &S::sprStarBlaster}, {107, &S::sprColumnBlaster},
    {108, &S::sprChestNo0}, {109, &S::sprChestNo1}, {110, &S::sprChestNo2}, {111, &S::sprChestNo3},
    {112, &S::sprChestNo4}, {113, &S::sprChestNo5}, {114, &S::sprChestNo6}, {115, &S::sprChestNo7},
    {116, &S::sprChestNo8}, {117, &S::sprChestNo9},
    {119, &S::sprLevelNo0}, {120, &S::sprLevelNo1}, {121, &S::sprLevelNo2}, {122, &S::sprLevelNo3},
    {123, &S::sprLevelNo4}, {124, &S::sprLevelNo5}, {125, &S::sprLevelNo6}, {126, &S::sprLevelNo7},
    {127, &S::sprLevelNo8}, {128, &S::sprLevelNo9},
    {129, &S::sprStarWhite}, {130, &S::sprHalo2}, {131, &S::sprHaloDashed}, {132, &S::sprHaloCard},
    {133, &S::sprStarLevel}, {135, &S::sprCircle}, {142, &S::sprUndo}, {146, &S::sprTabHardLevel},
    {150, &S::sprShareAndroid}, {152, &S::sprMonumentChestOpen}, {153, &S::sprHeartBroken},
    {167, &S::sprTab}, {168, &S::sprTabTop}, {169, &S::sprTabTopHardLevel},
    {170, &S::sprTournamentPrize1}, {171, &S::sprTournamentPrize2}, {172, &S::sprTournamentPrize3},
    {173, &S::sprTournamentPrize4}, {174, &S::sprTournamentPrize5}, {175, &S::sprTournamentPrize6},
};
// clang-format on

template <std::size_t N>
SpriteRef Pick(SpriteRef S::*const (&row)[N], int number) {
  return number >= 0 && std::size_t(number) < N ? AtlasGUI2::state.*row[number] : nullptr;
}

constexpr SpriteRef S::*LevelNo[] = {&S::sprLevelNo0, &S::sprLevelNo1, &S::sprLevelNo2, &S::sprLevelNo3,
                                     &S::sprLevelNo4, &S::sprLevelNo5, &S::sprLevelNo6, &S::sprLevelNo7,
                                     &S::sprLevelNo8, &S::sprLevelNo9};
constexpr SpriteRef S::*ChestNo[] = {&S::sprChestNo0, &S::sprChestNo1, &S::sprChestNo2, &S::sprChestNo3,
                                     &S::sprChestNo4, &S::sprChestNo5, &S::sprChestNo6, &S::sprChestNo7,
                                     &S::sprChestNo8, &S::sprChestNo9};
constexpr SpriteRef S::*ChestLeft[] = {&S::sprChestLeftClosed, &S::sprChestLeftOpen1, &S::sprChestLeftOpen2,
                                       &S::sprChestLeftOpen3,  &S::sprChestLeftOpen4, &S::sprChestLeftOpen5};
constexpr SpriteRef S::*ChestRight[] = {&S::sprChestRightClosed, &S::sprChestRightOpen1,
                                        &S::sprChestRightOpen2,  &S::sprChestRightOpen3,
                                        &S::sprChestRightOpen4,  &S::sprChestRightOpen5};
constexpr SpriteRef S::*StarShine[] = {&S::sprStarShine0, &S::sprStarShine1, &S::sprStarShine2,
                                       &S::sprStarShine3, &S::sprStarShine4, &S::sprStarShine5,
                                       &S::sprStarShine6};

}  // namespace

void AtlasGUI2::SetSprites() {
  auto& sheet = looksState.sprGUI2;
  for (auto& p : Places) {
    if (p.position < sheet.size())
      state.*p.sprite = sheet[p.position];
    else
      LogError("the interface sheet has no position {}", p.position);
  }
}

SpriteRef AtlasGUI2::GetLevelSpriteNo(int number) { return Pick(LevelNo, number); }
SpriteRef AtlasGUI2::GetChestSpriteNo(int number) { return Pick(ChestNo, number); }
SpriteRef AtlasGUI2::GetChestSprite(int number, bool isRight) {
  return isRight ? Pick(ChestRight, number) : Pick(ChestLeft, number);
}
SpriteRef AtlasGUI2::GetShineStarSprite(int number) { return Pick(StarShine, number); }

SpriteRef AtlasGUI2::GetTournamentPrizeSprite(int rank) {
  if (rank == 0) return {};
  if (rank < 0 || rank >= 9) return state.sprTournamentPrize6;
  constexpr SpriteRef S::*byRank[] = {
      &S::sprTournamentPrize1, &S::sprTournamentPrize2, &S::sprTournamentPrize3, &S::sprTournamentPrize4,
      &S::sprTournamentPrize4, &S::sprTournamentPrize5, &S::sprTournamentPrize5, &S::sprTournamentPrize5};
  return state.*byRank[rank - 1];
}
