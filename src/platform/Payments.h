// A platform's billing: it names the prices of products and takes the player's money for them. Every product
// is consumable. Main thread; every answer comes in a later frame.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

struct PaymentProduct {
  std::string id;
  double price = 0;
  std::string priceText;  // in the player's currency
};

// Money has been taken. The platform remembers it, also across starts, until it is finished.
struct Payment {
  std::string transactionId;
  std::string note;  // as it was given to Purchase
};

enum class PaymentsSetup { Ready, PurchasingUnavailable, NoProductsAvailable, AppNotKnown };

class IPayments {
 public:
  virtual ~IPayments() = default;

  // `listPrice`: the maker's, in dollars, for a platform that has no price list of its own.
  virtual void Register(const std::string& productId, double listPrice) = 0;
  virtual void Initialize(std::function<void(PaymentsSetup)> answer) = 0;
  // None before it is set up, and for what it doesn't sell.
  virtual std::optional<PaymentProduct> Product(const std::string& productId) const = 0;

  struct Order {
    std::string productId;
    std::string name;  // in the player's language
    std::string note;
  };
  virtual void Purchase(Order order, std::function<void(std::optional<Payment>)> answer) = 0;  // answers once
  virtual std::vector<Payment> Unfinished() const = 0;
  virtual void Finish(const std::string& transactionId) = 0;  // its goods are delivered
};
