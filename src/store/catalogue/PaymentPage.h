// What one screen of the store sells, as the payment service sends it. Two pages are compared to see whether
// anything has changed; a list or map that is missing equals only one that is missing.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/Enum.h"

enum class PaymentPageType {
  None = 0,
  CoinPaymentPage = 150,
  PreZKVOfferPaymentPage = 151,
  PiggyBankPaymentPage = 152,
  PreZKVStarterPackPaymentPage = 153,
  IAPOffer = 154,  // inside messages, or by its id
};
template <>
inline constexpr std::array EnumList<PaymentPageType> = {PaymentPageType::None,
                                                         PaymentPageType::CoinPaymentPage,
                                                         PaymentPageType::PreZKVOfferPaymentPage,
                                                         PaymentPageType::PiggyBankPaymentPage,
                                                         PaymentPageType::PreZKVStarterPackPaymentPage,
                                                         PaymentPageType::IAPOffer};

struct PaymentPage {
  using Data = std::optional<std::map<std::string, std::string>>;

  struct MultipliersMetadata {
    std::optional<double> baseAmount, multiplier;
    Data multiplierDetails;
    bool operator==(const MultipliersMetadata&) const = default;
    void Bind(auto& f) {
      f("baseAmount", baseAmount)("multiplier", multiplier)("multiplierDetails", multiplierDetails);
    }
  };

  // One kind of goods.
  struct Bundle {
    int skuId = 0;
    bool isDefault = false;
    Data skuData;  // "amount", or "duration"
    std::optional<MultipliersMetadata> multipliersMetadata;
    bool operator==(const Bundle&) const = default;
    void Bind(auto& f) {
      f("skuId", skuId)("default", isDefault)("skuData", skuData)("multipliersMetadata", multipliersMetadata);
    }
  };

  // One product.
  struct Option {
    int optionId = 0;
    double cost = 0;
    std::optional<double> oldCost;
    int currencyId = 0;
    std::optional<std::string> mobileProductName;
    std::optional<int> mobileProductId;
    std::int64_t pageAttributeId = 0;
    int paymentTypeId = 0;
    std::int64_t bundleId = 0;
    std::optional<std::vector<Bundle>> bundle;
    Data additionalData;
    bool operator==(const Option&) const = default;
    void Bind(auto& f) {
      f("optionId", optionId)("cost", cost)("oldCost", oldCost)("currencyId", currencyId);
      f("mobileProductName", mobileProductName)("mobileProductId", mobileProductId);
      f("pageAttributeId", pageAttributeId)("paymentTypeId", paymentTypeId)("bundleId", bundleId);
      f("bundle", bundle)("additionalData", additionalData);
    }
  };

  std::int64_t pageId = 0, pageTypeId = 0;
  Data additionalData;
  std::optional<std::vector<Option>> options;
  bool usePageId = false;

  bool operator==(const PaymentPage&) const = default;
  void Bind(auto& f) {
    f("pageId", pageId)("pageTypeId", pageTypeId)("additionalData", additionalData)("options", options);
    f("usePageId", usePageId);
  }
};
