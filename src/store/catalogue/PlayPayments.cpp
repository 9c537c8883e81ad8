#include "store/catalogue/PlayPayments.h"

#include <algorithm>

#include "data/PlayerPrefsManager.h"
#include "engine/Files.h"
#include "engine/Resources.h"
#include "framework/CoroutineExecutor.h"
#include "framework/Json.h"
#include "fx/FxLanguage.h"
#include "shell/MainManager.h"

static const Register<PaymentSheet> type;

namespace {

constexpr float SheetTime = 0.3f;  // until it comes, and until it has gone

std::string PaymentsFile() { return Files::DataFolder() + "/Payments.json"; }

bool Keep(const std::vector<Payment>& payments) {
  JsonValue list = JsonValue::Array();
  for (auto& payment : payments)
    list.Add(JsonValue::Object({{"transactionId", payment.transactionId}, {"note", payment.note}}));
  return Files::Write(PaymentsFile(), list.Write());
}

PaymentProduct Priced(const std::string& id, double dollars, std::string_view language) {
  constexpr std::string_view EuroLanguages[] = {"DE", "FR", "ES", "IT", "PT"};
  if (language == "JP") {
    const double yen = std::ceil(dollars) * 150;
    return {id, yen, fmt::format("¥{:.0f}", yen)};
  }
  std::string amount = fmt::format("{:.2f}", dollars);
  if (!std::ranges::count(EuroLanguages, language)) return {id, dollars, "$" + amount};
  std::ranges::replace(amount, '.', ',');
  return {id, dollars, amount + " €"};
}

}  // namespace

// ---- The sheet

void PaymentSheet::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("nameTx", nameTx)("priceTx", priceTx)("Answer", &PaymentSheet::Answer);
}

void PaymentSheet::Ask(const std::string& name, const std::string& price) {
  nameTx->SetText(name);
  priceTx->SetText(price);
  Enter();
}

void PaymentSheet::Answer(bool buys) {
  if (!Leave()) return;
  ClickSound();
  bought = buys;
}

// ---- Prices

void PlayPayments::Register(const std::string& productId, double listPrice) {
  if (listPrice > 0) listPrices[productId] = listPrice;
}

void PlayPayments::Initialize(std::function<void(PaymentsSetup)> answer) {
  _executor->Invoke(*this, [this, answer] {
    if (listPrices.empty()) return answer(PaymentsSetup::NoProductsAvailable);
    language = PlayerPrefsManager::state.settingsLanguage;
    answer(PaymentsSetup::Ready);
  });
}

std::optional<PaymentProduct> PlayPayments::Product(const std::string& productId) const {
  if (!language || !listPrices.contains(productId)) return std::nullopt;
  return Priced(productId, listPrices.at(productId), *language);
}

// ---- Payments

void PlayPayments::Purchase(Order order, std::function<void(std::optional<Payment>)> answer) {
  auto outcome = NewPromise<std::optional<Payment>>();
  outcome->Then(*this, [answer](const std::optional<Payment>& payment) { answer(payment); });
  _executor->Run(Sell(std::move(order), outcome));
}

Routine PlayPayments::Sell(Order order, IPromise<std::optional<Payment>> outcome) {
  co_await Seconds(SheetTime);
  std::optional<Payment> payment;
  if (const auto product = Product(order.productId); product && MainManager::Instance) {
    auto sheet =
        Instantiate(LoadTemplate("UI/PaymentSheet"), MainManager::Instance->Owner())->Get<PaymentSheet>();
    sheet->Ask(order.name, product->priceText);
    co_await Until([sheet] { return sheet->bought.has_value(); });
    if (*sheet->bought) payment = Charge(order);
    co_await Seconds(SheetTime);
    Destroy(sheet->Owner());
  }
  outcome->Resolve(payment);
}

// What can't be remembered isn't charged.
std::optional<Payment> PlayPayments::Charge(const Order& order) {
  auto open = Unfinished();
  open.push_back({MainManager::NewGuid(), order.note});
  return Keep(open) ? std::optional(open.back()) : std::nullopt;
}

std::vector<Payment> PlayPayments::Unfinished() const {
  const auto text = Files::Read(PaymentsFile());
  if (!text) return {};
  const JsonValue list = JsonValue::Parse(*text);
  if (!list.IsArray()) Files::KeepAside(PaymentsFile());
  std::vector<Payment> payments;
  for (auto& item : list.Items()) payments.push_back({item["transactionId"].Text(), item["note"].Text()});
  return payments;
}

void PlayPayments::Finish(const std::string& transactionId) {
  auto open = Unfinished();
  if (std::erase_if(open, [&](auto& payment) { return payment.transactionId == transactionId; })) Keep(open);
}
