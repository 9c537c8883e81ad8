// A popup that the operators have prepared for the player, as the server sends it, and as it is kept with its
// pictures.
#pragma once

#include "data/Goods.h"
#include "data/records/Record.h"
#include "engine/Sprite.h"
#include "framework/Json.h"
#include "store/ProductStore.h"

// Any other text is a plain popup.
struct PlokInAppPopupType {
  static constexpr std::string_view popUp = "Pop Up", softCurrencyPurchase = "Soft Currency Purchase",
                                    hardCurrencyPurchase = "Hard Currency Purchase";
};

// What its button does.
enum class InAppMessageActionTypes {
  None = -1,
  Close = 0,
  ShopCoin = 1,
  ShopBooster = 2,
  Map = 3,
  Url = 5,
  Bonus = 7
};

struct InAppConfiguration {
  struct BonusData {
    SkuData skuData;
    int skuId = 0;
    void Bind(Fields& f) { f("skuData", skuData)("skuId", skuId); }
  };

  int actionType = 0;
  int coinCost = 0;
  int paymentPageId = 0;                        // 0: nothing is sold for money
  std::optional<std::string> actionData;        // a link
  std::optional<std::vector<BonusData>> bonus;  // given, or sold for coins
  JsonValue PaymentPage;
  ProductStoreEntries productStoreEntries;  // made of that page

  InAppMessageActionTypes GetActionType() const;  // None for a number that names none
  std::vector<RewardItemConfig> Goods() const;
  void Bind(Fields& f);
};

struct InAppMessage {
  struct Data {
    std::string type;  // PlokInAppPopupType
    InAppConfiguration configuration;
    void Bind(Fields& f) { f("type", type)("configuration", configuration); }
  };

  int id = 0;
  int priority = 0;             // the smallest first
  std::int64_t expiration = 0;  // of its pictures in the cache
  Data data;

  bool IsForCoins() const { return data.type == PlokInAppPopupType::softCurrencyPurchase; }
  bool IsForMoney() const { return data.type == PlokInAppPopupType::hardCurrencyPurchase; }
  bool IsValid() const;
  bool IsOfUse() const;  // no, while the player can take none of the goods that it gives or sells for coins
  std::optional<ProductStore> Product() const;  // with its price, once the platform has named it
  void Bind(Fields& f) { f("id", id)("priority", priority)("expiration", expiration)("data", data); }
};

struct InAppImageData {
  std::string name;  // "iconImage" for the map
  std::string url;
};

struct InAppTexture {
  std::string id;  // the image's name
  SpriteRef texture;
};

struct InAppMessageInformation {
  std::string MessageTypeId;  // its trigger
  InAppMessage Message;
  std::vector<InAppTexture> Textures;  // the popup shows the first

  SpriteRef GetIconByTag(std::string_view tag) const;
};
