// What the store sells for money: one product, the products of one payment page, and the time of a sale.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct ProductStore {
  int tier = 0;           // of its price; who has bought one is offered no lower ones at first
  std::string productID;  // at the platform's store
  int coins = 0;
  std::string coinsSt = "0";
  int infinitelives = 0;  // hours
  int undo = 0, row = 0, star = 0, col = 0;
  double listPrice = 0;  // the server's, in dollars
  double cost = 0;       // the platform's
  std::string costSt;    // the same in the player's currency; empty until the platform has named it
  bool ready = false;    // the platform sells it
  int offerMultiplier = 1;
  std::string nextStoreOffer;  // the StoreOfferType that follows its purchase
  bool isBundle = false;
  std::string chestIcon;  // a ShopBundleType or ShopCoinsetType
  std::string popular;    // a PopularType, for its badge
  int paymentPageId = 0, paymentOptionId = 0;
  std::string title;         // a text's key
  std::string oldProductID;  // the cost package whose price is struck through
  int oldCoins = 0;
  std::string oldCoinsSt;

  void coinsToCoinsSt();
  // What follows its last dot; all of it where there is none.
  std::string_view getProductIDSuffix() const {
    return std::string_view(productID).substr(productID.rfind('.') + 1);
  }
  bool IsAPromoSale() const { return !oldProductID.empty() || !oldCoinsSt.empty(); }
};

// Seconds since 1970.
struct SaleInformation {
  std::int64_t Promoend = 0, PromoStart = 0;
  bool IsPromosale = false;
  bool IsActive = false;  // of the merged one only

  // From the earliest start to the latest end of those that are sales.
  static SaleInformation GetGlobalSale(std::span<const SaleInformation> infos);
};

struct ProductStoreEntries {
  std::vector<ProductStore> entries;  // in the order in which they are shown
  SaleInformation saleInformation;

  void ResetForPaymentInjection() { entries.clear(); }
  void AddProductStore(ProductStore entry);  // in place of one with the same id
  bool Holds(std::string_view productId) const;
  std::optional<ProductStore> GetEntryForIdSuffix(std::string_view suffix) const;
  const ProductStore& GetEntryForId(std::string_view productId) const;  // throws where there is none
  std::string GetProductNameFromId(std::string_view productId) const {
    return GetEntryForId(productId).productID;
  }
  std::vector<std::string> GetAllProductIds() const;  // not in use
};
