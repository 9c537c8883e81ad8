// After a bonus level: a video multiplies the coins that were found there. It stands in the level's scene and
// listens while it is hidden; whatever the player chooses, it leads to the map, where the coins fly to the
// balance.
#pragma once

#include "economy/VideoOfferWindow.h"
#include "framework/MessageHub.h"

class FxLanguage;
struct OpenCoinOfferTabMessage;

class TabCoinStoreCoinOffer final : public VideoOfferWindow {
 public:
  TabCoinStoreCoinOffer();

  void OnEnable() override;
  void OnDisable() override;
  void Bind(Fields& f) override;

 private:
  void Open(const OpenCoinOfferTabMessage& message);
  void OnNoVideo() override;
  void OnAnswer(bool watched) override;
  void GrantTheRest();

  Ref<FxLanguage> titleTx, coinsTx, multipliedCoinsTx, multiplierTx;
  int _coinsAlreadyCounted = 0, _coinsTotal = 0;
  LazySLV<IMessageHub> hub{"Game"};
};
