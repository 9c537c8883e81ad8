// What the stores and offers tell and are told.
#pragma once

#include <string>

#include "framework/MessageHub.h"

enum class BoosterType;
enum class TabPath;

// A bonus level has ended with coins, which the player has been given already. Whoever answers may offer more
// of them, and leads back to the map.
struct OpenCoinOfferTabMessage final : MessageBase {
  int CoinAmount;
};

// Opens the booster store for one kind, after `delay` seconds.
struct OpenTabBoosterStoreMessage final : MessageBase {
  float delay;
  BoosterType type;
  TabPath tabPath;
};

// The coin store has closed for a player who went there from the booster store.
struct OpenBoosterFromStoreMessage final : MessageBase {};

// The same for one who lacked the coins for the offer of a message.
struct OnInAppPurchaseFromStoreMessage final : MessageBase {
  int InAppId;
};

// A pass through the operators' messages of one type has ended.
struct InAppPurchasedMessage final : MessageBase {
  bool Purchased;
  std::string Type;
};

// A purchase for money has ended. Its goods are granted by then.
struct HardCurrencyPurchaseCompleteMessage final : MessageBase {
  bool isSuccessful;
  std::string productName;  // the product's id
};
