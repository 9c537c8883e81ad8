#include "store/catalogue/MobileProductsDatabase.h"

#include <algorithm>

#include "framework/HybridDebug.h"

static const MobileProduct* Last(const std::vector<MobileProduct>& products, std::string MobileProduct::*key,
                                 const std::string& name, const char* lookUp) {
  auto found = std::ranges::find(products.rbegin(), products.rend(), name, key);
  if (found != products.rend()) return &*found;
  HybridDebug::Log(DebugLogType::Warning, "MobileProductsDatabase:{}{} not found", lookUp, name);
  return nullptr;
}

const MobileProduct* MobileProductsDatabase::GetProductByName(const std::string& name) const {
  return Last(products, &MobileProduct::productName, name, "GetProductByName");
}

const MobileProduct* MobileProductsDatabase::GetProductByCostPackageName(const std::string& name) const {
  return Last(products, &MobileProduct::costPackageName, name, "_productsByPackageID");
}
