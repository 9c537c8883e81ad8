// Everything a player can own, win or buy, by the numbers that server, calendars, gifts and prizes use.
// They are given, and paid for, through data/Wallet.h.
#pragma once

#include <array>
#include <string_view>

#include "engine/Enum.h"

enum class Sku {
  None = -1,
  Coins = 0,
  UnlimitedLives = 4400001,  // amounts in hours
  UndoBoosts = 4400002,
  RowBoosts = 4400003,
  ColumnBoosts = 4400004,
  StarBoosts = 4400005,
  WildBrick = 4400006,
  SingleLife = 4400007,
};
template <>
inline constexpr std::array EnumList<Sku> = {Sku::None,       Sku::Coins,     Sku::UnlimitedLives,
                                             Sku::UndoBoosts, Sku::RowBoosts, Sku::ColumnBoosts,
                                             Sku::StarBoosts, Sku::WildBrick, Sku::SingleLife};

// Every goods number from outside goes through this check.
class IGetSku {
 public:
  virtual ~IGetSku() = default;
  virtual Sku GetSkuById(int id) = 0;  // None for a number that names no goods
};
class GetSku final : public IGetSku {
 public:
  Sku GetSkuById(int id) override { return EnumName(Sku(id)).empty() ? Sku::None : Sku(id); }
};

// Goods to be granted.
struct RewardItemConfig {
  ::Sku Sku = ::Sku::None;
  int Amount = 0;
};

// What a reward card shows.
enum class CardItemType { NONE, UNDO, ROW, COL, STAR, COIN, LIFE, MOVES, LIFETIME, SCORE, WILD };

// All that one reward granted, as it is reported.
struct Bundle {
  int coins = 0, undo = 0, row = 0, star = 0, col = 0;
  int lifetime = 0;  // hours of unlimited lives
  int life = 0, wildBrick = 0;
  bool operator==(const Bundle&) const = default;
};

// A single life in the price list, and its price where the list has none.
namespace GameCurrencyConstants {
inline constexpr std::string_view singleLife = "life";
inline constexpr int SingleLifeDefaultCost = 10;
}  // namespace GameCurrencyConstants
