// The player's coins on a label. Coins that come in are counted up, but not before those that fly towards it
// have begun to land; coins that are spent are gone at once. The coin buttons of map and level derive from
// it; a window puts
// one on its label:   <CoinBalance valueTx="#Balance" coinT="#Coin" bounce="#Coin"/>
#pragma once

#include "engine/Tween.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"
#include "fx/CoinFlights.h"

class FxBounce;
class FxLanguage;
struct UpdateCoinsBalanceMessage;

class CoinBalance : public Component, public ICoinCounter {
 public:
  // The balance has changed. With `timeOut` it waits for flying coins for three seconds at most.
  void Set(bool pumpit, bool timeOut);
  void SetCoinsText();          // as it is, at once
  void ShowWithout(int coins);  // as it was before those came; it counts them at its next Set
  void Refresh();               // it comes into view: at once the first time, later by counting
  bool IsAnimatingCoins() const;

  // It follows the balance while it is enabled; a window that wants it to hold still says so.
  void SubscribeMessages();
  void UnsubscribeMessages();

  std::optional<Vec2> CoinPlace() const override;
  void IncVirtual(int inc) override;

  void OnEnable() override;
  void OnStart() override;
  void OnDisable() override;
  void Bind(Fields& f) override;

 protected:
  Ref<FxLanguage> valueTx;
  Ref<SceneObject> coinT;  // where flying coins land; none: they fly elsewhere
  Ref<FxBounce> bounce;
  bool countsUp = true;  // else it always shows the balance as it is

 private:
  void OnCoinValueUpdated(const UpdateCoinsBalanceMessage& message);
  Routine CoinNumberAnim(bool timeOut);

  Curve animationCurve;  // of the count-up; without keys it is even
  float animLength = 0.8f, animStep = 0.05f;
  int currentCoins = -1;        // as last shown in full
  bool animCoinNumber = false;  // counting, or waiting to
  bool waitFlyingCoins = false;
  LazySLV<IMessageHub> hub{"Game"};
};

// A plain balance label.
class CoinButtonBase : public CoinBalance {
 public:
  CoinButtonBase() { countsUp = false; }
  void SetCurrencyBalance() { SetCoinsText(); }  // not in use
};
