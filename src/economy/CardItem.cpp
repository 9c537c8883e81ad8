#include "economy/CardItem.h"

#include "data/Wallet.h"
#include "framework/ServiceLocator.h"
#include "fx/AtlasGUI2.h"
#include "fx/FxLanguage.h"
#include "fx/GoodsIcons.h"

static const Register<CardItem> type;

std::vector<RewardCard> CardItem::CardsOf(const std::vector<RewardItemConfig>& goods) {
  std::vector<RewardCard> cards;
  for (auto [sku, amount] : goods)
    if (const Ware* ware = Wallet::Find(sku); ware && amount > 0) cards.push_back({ware->card, amount});
  return cards;
}

void CardItem::Bind(Fields& f) { f("itemIm", itemIm)("nameTx", nameTx)("amountTx", amountTx); }

void CardItem::Set(RewardCard newCard) {
  using enum CardItemType;
  card = newCard;
  const std::string amount = std::to_string(card.amount);
  amountTx->SetText(card.item == LIFETIME ? amount + "h" : "+" + amount);
  itemIm->Owner()->size = card.item == SCORE ? Vec2(1.5f, 1.5f) : Vec2(1.4f, 1.4f);
  auto& atlas = AtlasGUI2::state;
  if (const Ware* ware = Wallet::Find(card.item)) {
    auto icons = ServiceLocator::Resolve<IGetSpriteBySkuId>();
    itemIm->sprite = card.item == COIN ? atlas.sprCoins : icons->GetRewardSprite(int(ware->sku), false);
    nameTx->SetTagText(GoodsIcons::NameKey(*ware));
  } else if (card.item != NONE) {
    itemIm->sprite = card.item == MOVES ? atlas.sprMoves : atlas.spr3StarsLevel;
    nameTx->SetTagText(EnumName(card.item));
  }
}
