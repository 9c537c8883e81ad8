// The price list of everything that is bought with coins.
#pragma once

#include <initializer_list>
#include <string_view>

#include "data/records/Record.h"

enum class BuyType;

struct SoftCurrencyItem {
  int cost = 0;                      // coins
  int amount = 0;                    // lives, boosters, moves; hours of unlimited lives
  std::string key;                   // "undo", "undoA", "life", "extraMoves1" …
  std::string buyType;               // name of a BuyType
  bool isABaseProductPrice = false;  // of a family of boosters: the single one
  std::string productName;

  BuyType GetBuyType() const;  // NONE for a text that names none
  bool operator==(const SoftCurrencyItem&) const = default;
  void Bind(auto& f) {
    f("cost", cost)("amount", amount)("key", key)("buyType", buyType)("isABaseProductPrice",
                                                                      isABaseProductPrice);
    f("productName", productName);
  }
};

struct SoftCurrencies : ConfigurationRecord {
  // Keys of the boosters; the store sells packs of them under the same key with A, B or C at its end.
  static constexpr std::string_view Undo = "undo", Star = "star", Row = "row", Col = "col",
                                    RainbowStar = "rainbowStar", RainbowRow = "rainbowRow",
                                    RainbowCol = "rainbowCol";

  std::vector<SoftCurrencyItem> items;

  // The first item with the key; with several keys, of the first that has one.
  std::optional<SoftCurrencyItem> GetItem(std::string_view key) const;
  std::optional<SoftCurrencyItem> GetItem(std::initializer_list<std::string_view> keys) const;
  std::vector<SoftCurrencyItem> GetProductsByType(BuyType type) const;  // cheapest first
  SoftCurrencyItem SingleLife() const;                                  // a list without it sells it, too

  bool IsConsumable() const { return !items.empty(); }
  bool operator==(const SoftCurrencies&) const = default;
  void Bind(auto& f) { f("items", items)("versionData", versionData)("segmentId", segmentId); }
};
