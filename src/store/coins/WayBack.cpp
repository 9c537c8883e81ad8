#include "store/coins/WayBack.h"

#include <algorithm>

#include "framework/ServiceLocator.h"
#include "messages/Level.h"
#include "messages/Store.h"
#include "store/ILevelInfo.h"
#include "store/TabLivesStore.h"

namespace {

using enum WayBack;

constexpr float Delay = 0.3f;

struct Row {
  TabPath path;
  WayBack notBought, bought;
};

// clang-format off
constexpr Row Rows[] = {
    {TabPath::NONE,                  NOTHING,                 NOTHING},
    {TabPath::MAP,                   NOTHING,                 NOTHING},
    {TabPath::MAP_LIVES,             LIVES_STORE,             LIVES_PURCHASE},
    {TabPath::PLAY_LIVES,            LIVES_STORE,             LIVES_PURCHASE},
    {TabPath::PLAY_VR_LIVES,         LIVES_STORE,             LIVES_PURCHASE},
    {TabPath::PLAY_BOOSTER,          LEVEL_INFO,              LEVEL_INFO},
    {TabPath::GAME_BOOSTER,          OUT_OF_MOVES,            OUT_OF_MOVES},
    {TabPath::GAME_UNDO,             OUT_OF_MOVES_UNDO,       OUT_OF_MOVES_UNDO},
    {TabPath::GAME_OOMOVES_CONTINUE, OUT_OF_MOVES_CONTINUE,   OUT_OF_MOVES_CONTINUE},
    {TabPath::GAME_OOMOVES_UNDO,     OUT_OF_MOVES_UNDO,       OUT_OF_MOVES_UNDO},
    {TabPath::MAP_PIGGYBANK_NOTE,    NOTHING,                 NOTHING},
    {TabPath::CLANS,                 NOTHING,                 NOTHING},
    {TabPath::IN_APP_MESSAGE,        MESSAGE_OFFER,           MESSAGE_OFFER},
    {TabPath::GAME_WILDBRICK,        OUT_OF_MOVES_WILD_BRICK, OUT_OF_MOVES_WILD_BRICK},
    {TabPath::PLAY_BUY_SINGLE_LIFE,  NOTHING,                 LEVEL},
};
// clang-format on
static_assert(std::size(Rows) == EnumEntries<TabPath>().size());

}  // namespace

WayBack WayBackFrom(const CoinStoreOpening& opening, bool bought) {
  if (opening.fromBoosterStore) return BOOSTER_STORE;
  const Row& row = *std::ranges::find(Rows, opening.tabPath, &Row::path);
  return bought ? row.bought : row.notBought;
}

void GoBack(Component& store, const CoinStoreOpening& opening, bool bought) {
  const WayBack way = WayBackFrom(opening, bought);
  LazySLV<IMessageHub> hub{"Game"};
  switch (way) {
    case NOTHING: return;
    case LIVES_STORE: return TabLivesStore::Instance->Open(Delay, TabPath::NONE);
    case LIVES_PURCHASE: return TabLivesStore::Instance->BuyFromCoinStore();
    case LEVEL_INFO: return FindLoaded<ILevelInfo>(true)->Open(Delay, false);
    case LEVEL: return FindLoaded<ILevelInfo>(true)->Play(false);
    case BOOSTER_STORE: return hub->SendMessage(OpenBoosterFromStoreMessage(store));
    case MESSAGE_OFFER: return hub->SendMessage(OnInAppPurchaseFromStoreMessage(store, opening.inAppId));
    case OUT_OF_MOVES:
    case OUT_OF_MOVES_CONTINUE:
    case OUT_OF_MOVES_UNDO:
    case OUT_OF_MOVES_WILD_BRICK:
      ShowLevelOutOfMoves message(store, true);
      message.IsFromStore = bought;
      message.IsContinue = way == OUT_OF_MOVES_CONTINUE;
      message.IsUndo = way == OUT_OF_MOVES_UNDO;
      message.IsWildBrick = way == OUT_OF_MOVES_WILD_BRICK;
      return hub->SendMessage(message);
  }
}
