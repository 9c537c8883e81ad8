// The interface's sprites by role. They come from the sheet "Sprites/GUI2", in which each role has its fixed
// place.
#pragma once

#include "engine/Sprite.h"

struct AtlasGUI2Sprites {
  SpriteRef sprGreenCheckedButton, sprGreenPlusButton, sprBlueButton, sprShareIOS, sprShareAndroid;
  SpriteRef sprHeart, sprHeartInfiniteOverlay, sprHeartInfinite, sprHeartBroken, sprCoin, sprCoins, sprMoves,
      sprUndo;
  SpriteRef sprNotificationsOff, sprNotificationsOn, sprBox, sprBoxFull, sprBoxEmpty, sprBoxFront, sprCircle;
  SpriteRef sprSunrays, spr3StarsLevel, sprStarLevel, sprStarWhite, sprHaloBlast, sprHaloRays, sprHalo2,
      sprHaloDashed, sprHaloCard;
  SpriteRef sprStarShine0, sprStarShine1, sprStarShine2, sprStarShine3, sprStarShine4, sprStarShine5,
      sprStarShine6;
  SpriteRef sprFace, sprPlokie, sprBaseDone, sprBase, sprBaseDoneHardLevel, sprBaseHardLevel;
  SpriteRef sprMonumentChestClosed, sprMonumentChestOpen;
  SpriteRef sprChestLeftClosed, sprChestLeftOpen1, sprChestLeftOpen2, sprChestLeftOpen3, sprChestLeftOpen4,
      sprChestLeftOpen5;
  SpriteRef sprChestRightClosed, sprChestRightOpen1, sprChestRightOpen2, sprChestRightOpen3,
      sprChestRightOpen4, sprChestRightOpen5;
  SpriteRef sprRowBlaster, sprStarBlaster, sprColumnBlaster;
  SpriteRef sprChestNo0, sprChestNo1, sprChestNo2, sprChestNo3, sprChestNo4, sprChestNo5, sprChestNo6,
      sprChestNo7, sprChestNo8, sprChestNo9;
  SpriteRef sprLevelNo0, sprLevelNo1, sprLevelNo2, sprLevelNo3, sprLevelNo4, sprLevelNo5, sprLevelNo6,
      sprLevelNo7, sprLevelNo8, sprLevelNo9;
  SpriteRef sprTabHardLevel, sprTab, sprTabTop, sprTabTopHardLevel;
  SpriteRef sprTournamentPrize1, sprTournamentPrize2, sprTournamentPrize3, sprTournamentPrize4,
      sprTournamentPrize5, sprTournamentPrize6;
};

class AtlasGUI2 {
 public:
  static inline AtlasGUI2Sprites state;

  static void SetSprites();  // from the main manager's sheet
  // Digits and stages; none outside their range.
  static SpriteRef GetLevelSpriteNo(int number);
  static SpriteRef GetChestSpriteNo(int number);
  static SpriteRef GetChestSprite(int number, bool isRight);
  static SpriteRef GetShineStarSprite(int number);
  static SpriteRef GetTournamentPrizeSprite(int rank);
};
