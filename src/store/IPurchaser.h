// The purchase step: one purchase for money at a time. It grants what was paid for (the piggy bank's product
// through `IPiggyBankManager::Break`) and ends, in a later frame, with a HardCurrencyPurchaseCompleteMessage.
#pragma once

struct ProductStore;

class IPurchaser {
 public:
  virtual ~IPurchaser() = default;
  // For who sells outside the coin store, which is made unseen to receive the result. False: no purchase has
  // begun.
  virtual bool BuyWithoutStore(const ProductStore& product) = 0;
};
