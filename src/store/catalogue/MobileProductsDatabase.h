// Every product that the platform's store sells for the game, as the payment service lists them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct MobileProduct {
  std::int64_t productId = 0;
  std::string productName;  // its id at the platform
  double cost = 0;
  std::int64_t costPackageId = 0;
  std::string costPackageName;  // by which a sale names its former product

  bool operator==(const MobileProduct&) const = default;
  void Bind(auto& f) {
    f("productId", productId)("productName", productName)("cost", cost)("costPackageId", costPackageId);
    f("costPackageName", costPackageName);
  }
};

struct MobileProductsDatabase {
  std::vector<MobileProduct> products;

  bool IsReady() const { return !products.empty(); }
  // Of several the last one. Null, and logged: there is none.
  const MobileProduct* GetProductByName(const std::string& name) const;
  const MobileProduct* GetProductByCostPackageName(const std::string& name) const;

  bool operator==(const MobileProductsDatabase&) const = default;
  void Bind(auto& f) { f("products", products); }
};
