// The button of the out-of-moves popup that sells one wild brick, and with it one more move. This is its
// view; EndOfLevelWildBrickController does the selling.
#pragma once

#include "board/IGameBoosters.h"
#include "engine/Scene.h"
#include "framework/Promise.h"
#include "framework/ServiceLocator.h"

class Animator;
class FxLanguage;
class IEndOfLevelWildBrickController;

class EndOfLevelWildBrick final : public Component {
 public:
  void Init();         // at each opening of the popup
  void FollowOffer();  // while the player can see it
  int Price() const;
  IPromise<bool> OnClickBoosterButton();  // whether the brick is on its way, or a store

  // ---- For the controller
  void SetButtonInteractability(bool interactable);
  void Show(const BoosterOffer& offer);  // a player who owns one sees no price
  float PlayAnimation();                 // how long it lasts

  void Bind(Fields& f) override;

 private:
  Ref<FxLanguage> costTx;
  Ref<SceneObject> costOb;
  Ref<Animator> _animator;
  LazySLV<IEndOfLevelWildBrickController> _wildBrickController;
};
