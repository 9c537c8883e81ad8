// The offer when the last move is gone: more moves for coins, an undo, or a wild brick. Each continue of a
// level costs more than the one before and brings more with it; giving up leads back to the map. What it
// shows is set by the server's record EGPSettings.
#pragma once

#include "level/moves/OutOfMovesWindow.h"

class Animator;
class EndOfLevelWildBrick;
class FxPopInOut;
enum class BoosterType;

class TabGameLevelOutOfMoves final : public OutOfMovesWindow {
 public:
  void OnContinue(bool sound);
  void OnUndo(bool sound);
  void OnWildBrick(bool sound);
  void CloseX() override;

  // ---- Cues of its clips
  void SetTargetFrameRate(int rate);
  void EndCelebration();

  void Bind(Fields& f) override;

 private:
  bool Answers() const override;
  void OnShow(const ShowLevelOutOfMoves& message) override;
  void ComeBack() override { Open(true); }
  void HideMascots() override;
  void GiveBlasters() override;
  void FollowPrices() override;

  void Open(bool bypassPreAnimation);
  void OpenFromStore(const ShowLevelOutOfMoves& message);
  void SetText();
  void SetContinueRewardsUI();
  void ShowPlokieMessage();
  void ShowPreScreenAnimation();
  void ShowCelebrationAnimation(int moves);
  void UseWithComet(BoosterType type, bool isFree);
  IPromise<bool> OpenStoreForUndo();

  bool awaitsOffers = false;  // it stays open under the spinner, where the back key must not give up

  Ref<FxLanguage> _movesTx, _movesLeftTx, _boosterOneAmount, _preScreenTx, _celebrationTx;
  Ref<SceneObject> _BoosterOne, _BoosterTwo, _BoosterThree, _UnlimitedLives;  // score, star, row, lives
  Ref<SceneObject> _undoOb, _plokieAndMessage;
  Ref<EndOfLevelWildBrick> _endOfLevelWildBrick;
  Ref<FxPopInOut> _plokieBubble;
  Ref<Animator> _preScreenAnimator, _celebrationAnimator;
};
