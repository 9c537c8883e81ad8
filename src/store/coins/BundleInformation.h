// The store's view of one product: its pictures, and the title and badge that it is listed with.
#pragma once

#include "engine/Sprite.h"
#include "store/ProductStore.h"

struct BundleInformation {
  ProductStore Product;
  std::string popular{}, title{}, bundleTitle{};  // where they differ from the product's
  SpriteRef Icon{}, Glow{};

  std::string Popular() const { return popular.empty() ? Product.popular : popular; }
  std::string BundleTitle() const {
    return bundleTitle.empty() && Product.isBundle ? Product.title : bundleTitle;
  }
  std::string Title() const {
    if (!Product.title.empty()) return Product.title;
    return title.empty() ? BundleTitle() : title;
  }
  bool isBundle() const { return !BundleTitle().empty() || Product.isBundle; }
};
