#include "store/coins/ShopConfiguration.h"

#include "store/ProductStore.h"

static const RegisterData<ShopConfiguration> type;

std::string_view ShopBundleType::GetConvertedValue(std::string_view value) const {
  for (std::size_t i = 0; i < std::size(Values); i++)
    if (value == "store_" + std::to_string(i)) return Values[i];
  return Values[0];
}

std::string_view PopularType::GetText(std::string_view key) {
  if (key == SpecialOffer) return "Special Offer";
  if (key == MostPopular) return "Most Popular";
  return key == BestValue ? "Best Value" : "";
}

void ShopConfiguration::Bind(Fields& f) {
  f("BundleSpritesByType", BundleSpritesByType)("CoinsetSpritesByType", CoinsetSpritesByType);
  f("BundleTypeInfos", BundleTypeInfos)("Templates", Templates);
  f("NormalSpace", NormalSpace)("BigSpace", BigSpace);
  f("SalesBackgroundColor", SalesBackgroundColor)("NormalColor", NormalColor);
}

SpriteRef ShopConfiguration::Picture(const ProductStore& product, std::string_view part) const {
  return product.isBundle
             ? BundleSpritesByType.GetAsset(ShopBundleType().GetValue(product.chestIcon), part)
             : CoinsetSpritesByType.GetAsset(ShopCoinsetType().GetValue(product.chestIcon), part);
}
