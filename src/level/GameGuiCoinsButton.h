// The coin balance of the game screen; a tap opens the coin store.
#pragma once

#include "economy/CoinBalance.h"

class FxPopInOut;

class GameGuiCoinsButton final : public CoinBalance {
 public:
  static inline Once<GameGuiCoinsButton> Instance;

  void Init();  // a level begins
  void PopIn(float delay);
  void PopOut(float delay);
  void Open();  // the coin store
  void SetPlusObject();

  void OnCreate() override { Instance.Claim(*this); }
  void OnEnable() override;
  void OnDisable() override;
  void Bind(Fields& f) override;

 private:
  bool TakesTaps() const;  // not in the first levels, nor in a lesson

  Ref<FxPopInOut> popInOut;
  Ref<SceneObject> plusObj;
};
