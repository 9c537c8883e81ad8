#include "analytics/DeltaDNAManager.h"

#include "analytics/GatewayEvent.h"
#include "data/Goods.h"
#include "data/Spending.h"
#include "data/state/LevelState.h"

namespace {

// All that a bundle holds but its coins, in the order of the reports.
constexpr struct {
  BuyType name;
  const char* type;
  int Bundle::*amount;
} Items[] = {
    {BuyType::UNDO, "BOOSTER", &Bundle::undo},
    {BuyType::ROW_BLASTER, "BOOSTER", &Bundle::row},
    {BuyType::STAR_BLASTER, "BOOSTER", &Bundle::star},
    {BuyType::COLUMN_BLASTER, "BOOSTER", &Bundle::col},
    {BuyType::WILD_BRICK, "BOOSTER", &Bundle::wildBrick},
    {BuyType::LIFETIME, "LIFETIME", &Bundle::lifetime},
    {BuyType::LIFE, "LIFE", &Bundle::life},
};

// A product list is an object with the arrays "items" and "virtualCurrencies", each only where it has
// entries.
void AddItem(JsonValue& products, BuyType name, const char* type, int amount) {
  auto item = JsonValue::Object({{"itemName", EnumName(name)}, {"itemType", type}, {"itemAmount", amount}});
  products.Edit("items").Add({}).Set("item", std::move(item));
}

void AddCoins(JsonValue& products, int amount) {
  auto coins = JsonValue::Object({{"virtualCurrencyName", "COIN"},
                                  {"virtualCurrencyType", "SOFTCOIN"},
                                  {"virtualCurrencyAmount", amount}});
  products.Edit("virtualCurrencies").Add({}).Set("virtualCurrency", std::move(coins));
}

void AddAmounts(GatewayEvent& add, const std::string& prefix, const Bundle& goods) {
  for (auto& item : Items)
    add(GatewayEvent::Kept(prefix + std::string(EnumName(item.name))), goods.*item.amount);
  add(GatewayEvent::Kept(prefix + "COIN"), goods.coins);
}

}  // namespace

void DeltaDNAManager::EventTransactionReward(const std::string& transactionName, const Bundle& products) {
  if (!GatewayEvent::Enabled()) return;
  GatewayEvent event("transaction");
  event.Common()("transactionType", "REWARD")("transactionName", transactionName);
  event("playingPlokiDash", levelState.PlayingInTornament);
  event.Later([products](GatewayEvent& add) {
    JsonValue received;
    for (auto& item : Items) AddItem(received, item.name, item.type, products.*item.amount);
    AddCoins(received, products.coins);
    add("productsReceived", std::move(received))("productsSpent", JsonValue::Object());
  });
  event.Send();
}

void DeltaDNAManager::EventTransactionSpentCoins(BuyType item, int amount, int cost, TabPath tabPath,
                                                 bool playingInPlokiDash) {
  if (!GatewayEvent::Enabled()) return;
  GatewayEvent event("transaction");
  event.Common()("transactionType", "COIN")("transactionName", item);
  event("playingPlokiDash", playingInPlokiDash)("tabPath", tabPath);
  event.Later([=](GatewayEvent& add) {
    const bool blaster =
        item == BuyType::ROW_BLASTER || item == BuyType::STAR_BLASTER || item == BuyType::COLUMN_BLASTER;
    JsonValue received, spent;
    AddItem(received, item, blaster ? "BOOSTER" : "PLAY", amount);
    AddCoins(spent, cost);
    add("productsReceived", std::move(received))("productsSpent", std::move(spent));
  });
  event.Send();
}

void DeltaDNAManager::EventDoorOfferReward(int coinsEarned, int totalCoins) {
  if (!GatewayEvent::Enabled()) return;
  GatewayEvent("doorOffer").Common()("eventcoins", coinsEarned)("totalcoins", totalCoins).Send();
}

void DeltaDNAManager::EventVideoReward(const std::string& eventName, VideoAdName placement) {
  if (!GatewayEvent::Enabled()) return;
  GatewayEvent add(eventName);
  add.Common().MissionName(false);
  add("customADType", "VIDEO_REWARD")("customADName", placement).Send();
}

void DeltaDNAManager::EventOpenShop(SHOP_OPEN_SOURCE source) {
  if (GatewayEvent::Enabled()) GatewayEvent("shopOpen").Common()("shopOpenSource", source).Send();
}

void DeltaDNAManager::EventCalendarClaimed(const Bundle& received, const Bundle& missed, int day,
                                           bool adAvailable, bool adWatched, bool hidden) {
  if (!GatewayEvent::Enabled()) return;
  GatewayEvent add("calendarDay");
  add.Common();
  AddAmounts(add, "awarded_", received);
  AddAmounts(add, "lost_", missed);
  add("rewardDay", day)("adAvailable", adAvailable)("adWatched", adWatched)("hiddenReward", hidden).Send();
}

void DeltaDNAManager::EventCalendarMissedDay(int day, int missedDays, int catchUpsUsed, bool purchased) {
  if (!GatewayEvent::Enabled()) return;
  GatewayEvent add("calendarMissedDay");
  add.Common()("rewardDay", day)("numberOfMissedDays", missedDays);
  add("catchUpsUsed", catchUpsUsed)("missedDayPurchased", purchased).Send();
}
