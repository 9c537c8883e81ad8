// What the store sells for money: one product, and the products of one payment page.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct ProductStore {
  std::string productID;  // at the platform's store
  int coins = 0;
  std::string costSt;  // the price in the player's currency; empty until the platform has named it

  // What follows its last dot; all of it where there is none.
  std::string_view getProductIDSuffix() const {
    return std::string_view(productID).substr(productID.rfind('.') + 1);
  }
};

struct ProductStoreEntries {
  std::vector<ProductStore> entries;

  std::optional<ProductStore> GetEntryForIdSuffix(std::string_view suffix) const {
    for (auto& entry : entries)
      if (entry.getProductIDSuffix() == suffix) return entry;
    return {};
  }
};
