// Where a player goes whose coins don't reach.
#pragma once

#include <string>

enum class TabPath;

class ICoinOfferManager {
 public:
  virtual ~ICoinOfferManager() = default;
  // The server's offers of that key first, then the coin store for so many coins.
  virtual void CheckOffers(const std::string& inAppKey, TabPath tabPath, int coinsNeeded) = 0;
};
