// The offer of more moves when the last one is gone. Each continue of a level costs more than the one before
// and brings more with it; giving up leads back to the map.
#pragma once

#include "level/LevelWindow.h"

class Button;
struct ShowLevelOutOfMoves;

class TabGameLevelOutOfMoves final : public LevelWindow {
 public:
  static inline Once<TabGameLevelOutOfMoves> Instance;

  void OnContinue(bool sound);
  void CloseX() override;

  void OnCreate() override { Instance.Claim(*this); }
  void OnEnable() override;
  void OnDisable() override;
  void Bind(Fields& f) override;

 private:
  void OnShowLevelOutOfMoves(const ShowLevelOutOfMoves& message);
  void Open();
  void Hide();  // the game goes on
  void SetPrice();

  Ref<FxLanguage> _movesTx, _costTx, _movesLeftTx;
  Ref<Button> _buttonBuy;
  int consecutiveContinues = 0;  // bought in this level
  int cost = 10, moves = 1;      // of the next one
};
