// The top panel of the game screen: the score, or on a bonus level its clock and coins.
#pragma once

#include "engine/Scene.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"

class FxMoveInOutTab;

class GameTopPanel final : public Component {
 public:
  static inline Once<GameTopPanel> Instance;
  void Open(float delay);
  void Close(float delay);
  void OnCreate() override { Instance.Claim(*this); }
  void Bind(Fields& f) override;

 private:
  Ref<FxMoveInOutTab> tabInOut;
  LazySLV<IMessageHub> hub{"Game"};
};
