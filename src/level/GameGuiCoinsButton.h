// The coin balance of the game screen. It counts up when coins come in, but first waits for those that still fly towards
// it; a tap opens the coin store.
#pragma once

#include "engine/Tween.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"
#include "fx/CoinFlights.h"

class FxBounce;
class FxLanguage;
class FxPopInOut;
struct UpdateCoinsBalanceMessage;

class GameGuiCoinsButton final : public Component, public ICoinCounter {
 public:
  static inline Once<GameGuiCoinsButton> Instance;

  void Init();  // a level begins
  void PopIn(float delay);
  void PopOut(float delay);
  void Set(bool pumpit, bool timeOut);  // the balance has changed
  void SetCoinsText();                  // as it is, at once
  void Open();                          // the coin store
  void SetPlusObject();
  bool IsAnimatingCoins() const;

  Vec2 CoinPlace() const override;
  void IncVirtual(int inc) override;

  void OnCreate() override { Instance.Claim(*this); }
  void OnEnable() override;
  void OnDisable() override;
  void Bind(Fields& f) override;

 private:
  void OnCoinValueUpdated(const UpdateCoinsBalanceMessage& message);
  Routine CountUp(bool timeOut);
  bool TakesTaps() const;  // not in the first levels, nor in a lesson

  Ref<FxPopInOut> popInOut;
  Ref<SceneObject> coinT, plusObj;
  Ref<FxLanguage> valueTx;
  Ref<FxBounce> bounce;
  Curve animationCurve;         // of the count-up; without keys it is even
  float animLength = 0.8f, animStep = 0.05f;
  int currentCoins = 0;         // as shown
  bool animCoinNumber = false;  // counting
  bool waitFlyingCoins = false;
  int setFlyingCoins = 0;       // noted while the button was hidden
  bool fromHomeScene = true;    // the first display doesn't count
  LazySLV<IMessageHub> hub{"Game"};
};
