// Asks the server whether it has offers for a player whose coins don't reach, shows them, and opens the coin
// store after them. Calls that overlap all lead to the store of the latest.
#pragma once

#include "framework/ServiceLocator.h"
#include "store/CoinStoreOpening.h"
#include "store/ICoinOfferManager.h"

class IInAppMessageCommand;
class InAppMessageService;

class CoinOffersManager final : public ICoinOfferManager, public Tracked {
 public:
  IPromise<bool> CheckOffers(std::string inAppKey, TabPath tabPath, int coinsNeeded, int inAppId) override;

 private:
  void ShowShop();

  CoinStoreOpening store;
  LazySLV<IInAppMessageCommand> inAppMessageCommand;
  LazySLV<InAppMessageService> inAppMessageService;
};
