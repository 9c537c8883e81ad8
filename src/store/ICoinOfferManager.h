// Where a player goes whose coins don't reach.
#pragma once

#include <string>

#include "framework/Promise.h"

enum class TabPath;

class ICoinOfferManager {
 public:
  virtual ~ICoinOfferManager() = default;
  // The server's offers of that key first, then the coin store for so many coins; it answers by the path when
  // it closes. Resolves with false when nothing opens: who has made way for it then comes back by itself.
  virtual IPromise<bool> CheckOffers(std::string inAppKey, TabPath tabPath, int coinsNeeded,
                                     int inAppId = 0) = 0;
};
