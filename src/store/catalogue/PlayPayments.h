// The billing of a desktop: a plain sheet (content/UI/PaymentSheet.xml) that names the product and its price
// and charges nothing. Like a real one it keeps what is paid and not yet finished, in a file of its own.
#pragma once

#include <map>

#include "framework/Promise.h"
#include "framework/ServiceLocator.h"
#include "platform/Payments.h"
#include "shell/StackableWindow.h"

class FxLanguage;
class ICoroutineExecutor;

class PaymentSheet final : public StackableWindow {
 public:
  void Ask(const std::string& name, const std::string& price);
  void CloseX() override { Answer(false); }
  void Bind(Fields& f) override;

  std::optional<bool> bought;  // none while it waits

 private:
  void Answer(bool buys);

  Ref<FxLanguage> nameTx, priceTx;
};

class PlayPayments final : public IPayments, public Tracked {
 public:
  void Register(const std::string& productId, double listPrice) override;
  void Initialize(std::function<void(PaymentsSetup)> answer) override;
  std::optional<PaymentProduct> Product(const std::string& productId) const override;
  void Purchase(Order order, std::function<void(std::optional<Payment>)> answer) override;
  std::vector<Payment> Unfinished() const override;
  void Finish(const std::string& transactionId) override;

 private:
  Routine Sell(Order order, IPromise<std::optional<Payment>> outcome);
  std::optional<Payment> Charge(const Order& order);

  LazySLV<ICoroutineExecutor> _executor;
  std::map<std::string, double> listPrices;
  std::optional<std::string> language;  // at the set-up: it chooses the currency
};
