#include "level/moves/EndOfLevelWildBrickController.h"

#include "analytics/DeltaDNAManager.h"
#include "analytics/EngineAnalytics.h"
#include "board/GameControl.h"
#include "data/LevelStake.h"
#include "data/Wallet.h"
#include "level/moves/EndOfLevelWildBrick.h"
#include "messages/Level.h"
#include "store/ICoinOfferManager.h"
#include "store/IStoreCatalogue.h"
#include "store/PlokInAppMessageType.h"

void EndOfLevelWildBrickController::Init(Ref<EndOfLevelWildBrick> view) {
  _endOfLevelWildBrick = view;
  view->SetButtonInteractability(true);
  FollowOffer();
  view->Show(*_offer);
}

void EndOfLevelWildBrickController::FollowOffer() {
  if (_offer.Follow(_gameBoosters->Offer(BoosterType::WILD_BRICK))) _endOfLevelWildBrick->Show(*_offer);
}

IPromise<bool> EndOfLevelWildBrickController::OnPurchaseBooster() {
  bool paid = false;
  Wallet::Together([&] {
    paid = Wallet::Pay(Price(), BuyType::WILD_BRICK, 1, TabPath::GAME_BOOSTER);
    if (paid) LevelStake::Add(BoosterType::WILD_BRICK);
  });
  if (!paid) return OpenStore();
  auto& view = *_endOfLevelWildBrick;
  view.SetButtonInteractability(false);
  // On the way back from the store the button is out of sight.
  const Vec2 from = view.Owner()->ActiveInTree() ? view.Owner()->WorldPosition() : Vec2();
  _coroutineExecutor->Run(Deliver(GameControl::Instance, from, view.PlayAnimation()));
  return Promise<bool>::Resolved(true);
}

Routine EndOfLevelWildBrickController::Deliver(Ref<GameControl> board, Vec2 from, float delay) {
  co_await Seconds(delay);
  if (!board) co_return;
  board->BringWildBrick(from);
  hub->SendMessage(ShowLevelOutOfMoves(*this, false, true));
}

IPromise<bool> EndOfLevelWildBrickController::OpenStore() {
  if (!_storeCatalogue->StoreAvailable()) return Promise<bool>::Resolved(false);
  EngineAnalytics::ReportStoreOpenFromEndOfLevelBooster(Scenes::ActiveName(),
                                                        EnumName(BoosterType::WILD_BRICK), 1, Price());
  DeltaDNAManager::EventOpenShop(SHOP_OPEN_SOURCE::EndOfLevelBooster);
  return _coinOfferManager->CheckOffers(PlokInAppMessageType::egpOutOfCoins, TabPath::GAME_WILDBRICK,
                                        Price());
}
