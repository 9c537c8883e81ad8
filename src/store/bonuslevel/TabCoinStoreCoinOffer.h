// After a bonus level: a video multiplies the coins that were found there. It stands in the level's scene and listens
// while it is hidden; whatever the player chooses, it leads to the map, where the coins fly to the balance.
#pragma once

#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"
#include "shell/StackableWindow.h"

class FxLanguage;
class IAdsManager;
struct OpenCoinOfferTabMessage;

class TabCoinStoreCoinOffer final : public StackableWindow {
 public:
  void PlayVideoReward();
  void CloseX() override;

  void OnEnable() override;
  void OnDisable() override;
  void Bind(Fields& f) override;

 private:
  void Open(const OpenCoinOfferTabMessage& message);
  Routine WaitForVideo();
  void OnVideo(bool watched);
  void Close();

  Ref<FxLanguage> titleTx, coinsTx, multipliedCoinsTx, multiplierTx;
  Ref<SceneObject> playAdButton, noInternetButton;
  int _coinsAlreadyCounted = 0, _coinsTotal = 0;
  bool watching = false;
  LazySLV<IAdsManager> _adsManager;
  LazySLV<IMessageHub> hub{"Game"};
};
