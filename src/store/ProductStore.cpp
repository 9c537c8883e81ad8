#include "store/ProductStore.h"

#include <algorithm>

#include "framework/Exception.h"
#include "framework/GeneralFunctions.h"
#include "framework/HybridDebug.h"

void ProductStore::coinsToCoinsSt() { coinsSt = GeneralFunctions::CultureNumberToString(coins); }

SaleInformation SaleInformation::GetGlobalSale(std::span<const SaleInformation> infos) {
  SaleInformation all{.Promoend = INT64_MIN, .PromoStart = INT64_MAX};
  for (auto& info : infos) {
    if (!info.IsPromosale) continue;
    all.IsPromosale = all.IsActive = true;
    all.Promoend = std::max(all.Promoend, info.Promoend);
    all.PromoStart = std::min(all.PromoStart, info.PromoStart);
  }
  return all;
}

void ProductStoreEntries::AddProductStore(ProductStore entry) {
  auto present = std::ranges::find(entries, entry.productID, &ProductStore::productID);
  if (present == entries.end()) return entries.push_back(std::move(entry));
  HybridDebug::Log(DebugLogType::Warning,
                   "[ProductStoreEntries.AddProductStore] ProductStore with {} was already present",
                   entry.productID);
  *present = std::move(entry);
}

bool ProductStoreEntries::Holds(std::string_view productId) const {
  return std::ranges::find(entries, productId, &ProductStore::productID) != entries.end();
}

std::optional<ProductStore> ProductStoreEntries::GetEntryForIdSuffix(std::string_view suffix) const {
  auto found = std::ranges::find(entries, suffix, &ProductStore::getProductIDSuffix);
  return found == entries.end() ? std::nullopt : std::optional(*found);
}

const ProductStore& ProductStoreEntries::GetEntryForId(std::string_view productId) const {
  auto found = std::ranges::find(entries, productId, &ProductStore::productID);
  if (found == entries.end()) throw Exception("No entry for product id " + std::string(productId));
  return *found;
}

std::vector<std::string> ProductStoreEntries::GetAllProductIds() const {
  std::vector<std::string> ids;
  for (auto& entry : entries) ids.push_back(entry.productID);
  return ids;
}
