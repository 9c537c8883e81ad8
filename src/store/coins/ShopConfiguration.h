// The look of the coin store, from content/Store/ShopConfiguration.xml, and the keys by which the code and
// the server's pages name its pictures, tiles and skins. A key that a set doesn't know reads as its first
// one.
#pragma once

#include "engine/Resources.h"
#include "framework/AssetSelectors.h"

struct ShopBundleType final : ConstantKey {
  static constexpr std::string_view Values[] = {"BundleXS", "BundleS",  "BundleM",
                                                "BundleL",  "BundleXL", "BundleXXL"};
  std::span<const std::string_view> AllValues() const override { return Values; }
  std::string_view GetConvertedValue(std::string_view value) const override;  // "store_0" to "store_5"
};

struct ShopCoinsetType final : ConstantKey {
  static constexpr std::string_view Values[] = {"CoinsetXS", "CoinsetS",  "CoinsetM",
                                                "CoinsetL",  "CoinsetXL", "CoinsetXXL"};
  std::span<const std::string_view> AllValues() const override { return Values; }
};

struct ShopTemplateType final : ConstantKey {
  static constexpr std::string_view Coinset = "Coinset", Bundle = "Bundle", BundleXL = "BundleXL",
                                    PiggyBank = "PiggyBank", MoreOffers = "MoreOffers";
  static constexpr std::string_view Values[] = {Coinset, Bundle, BundleXL, PiggyBank, MoreOffers};
  std::span<const std::string_view> AllValues() const override { return Values; }
};

struct SpritesInUIBundleKey final : ConstantKey {
  static constexpr std::string_view Icon = "Icon", Glow = "Glow";
  static constexpr std::string_view Values[] = {Icon, Glow};
  std::span<const std::string_view> AllValues() const override { return Values; }
};

struct PopularType final : ConstantKey {
  static constexpr std::string_view SpecialOffer = "SPECIAL_OFFER", MostPopular = "MOST_POPULAR",
                                    BestValue = "BEST_VALUE", Normal = "NORMAL", Sale = "SALE";
  static constexpr std::string_view Values[] = {SpecialOffer, MostPopular, BestValue, Normal, Sale};
  std::span<const std::string_view> AllValues() const override { return Values; }
  static std::string_view GetText(std::string_view key);  // in English
};

class ShopConfiguration final : public DataAsset {
 public:
  static std::shared_ptr<const ShopConfiguration> Load(std::string_view path) {
    return LoadData<ShopConfiguration>(path);
  }
  // The icon or the glow of a product's size.
  SpriteRef Picture(const struct ProductStore& product, std::string_view part) const;
  void Bind(Fields& f) override;

  SpritesSelector BundleSpritesByType, CoinsetSpritesByType;
  BundleTypeInfoKeyValueElementGroup BundleTypeInfos;  // a skin for each badge
  PackageInfoElementGroup Templates;
  float NormalSpace = 0.5f;  // before a tile
  float BigSpace = 1.2f;     // before the button for more
  Color SalesBackgroundColor, NormalColor;
};
