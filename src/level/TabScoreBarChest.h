// The player's total score fills a bar in equal steps; at the top of each waits a chest. After a win the bar
// rises by what the level brought; before a level the player may have a look at it.
// A chest is the player's from the moment in which the level's result is saved: the bar only shows it.
#pragma once

#include <memory>

#include "framework/ServiceLocator.h"
#include "shell/StackableWindow.h"

class Button;
class FxLanguage;
class FxPopInOut;
class Image;
class IRewardController;
struct ScorePrizeDataWrapper;

class TabScoreBarChest final : public StackableWindow {
 public:
  static inline Once<TabScoreBarChest> Instance;

  void SetTopLastScores();   // a level begins: the bar stands at the total
  void CreateScoreReward();  // its result is being saved: grants the chest that the total has reached, if any
  void Open(bool stayOnScreen);
  void TouchScreenToSkip();
  void Continue();
  void RequestClosing() override { Continue(); }

  int score = 0;  // as the bar shows it

  void OnCreate() override { Instance.Claim(*this); }
  void Bind(Fields& f) override;

 private:
  Routine Rise(bool stayOnScreen);
  void ShowScore();
  void ShowChestWon();
  void GoOnWithTheWin();

  Ref<FxPopInOut> headInOut, buttonInOut, tickInOut;
  Ref<Button> button;
  Ref<SceneObject> tableRt;              // as high as the full bar
  Ref<SceneObject> scoreBarRt, scoreRt;  // the bar, and what rides on its top
  Ref<SceneObject> chestClosedOb, chestOpenOb, touchScreenOb;
  Ref<Image> faceIm;
  Ref<FxLanguage> topScoreTx, scoreTx, lastScoreTx;
  int bottomScore = 0, topScore = 1;
  std::shared_ptr<ScorePrizeDataWrapper> won;  // granted, not yet shown
  LazySLV<IRewardController> _rewardController;
};
