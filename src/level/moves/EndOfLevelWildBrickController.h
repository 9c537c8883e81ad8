// Sells the wild brick of the out-of-moves popup at the level's price, brings it to the front of the line,
// and tells the popup that the game goes on. Who can't pay is sent to the coin offers.
#pragma once

#include "board/IGameBoosters.h"
#include "data/Shown.h"
#include "engine/Routine.h"
#include "framework/CoroutineExecutor.h"
#include "framework/MessageHub.h"
#include "framework/Promise.h"
#include "framework/ServiceLocator.h"

class EndOfLevelWildBrick;
class GameControl;
class ICoinOfferManager;
class IStoreCatalogue;

class IEndOfLevelWildBrickController {
 public:
  virtual ~IEndOfLevelWildBrickController() = default;
  virtual void Init(Ref<EndOfLevelWildBrick> view) = 0;
  virtual void FollowOffer() = 0;
  virtual int Price() const = 0;                   // as the view shows it
  virtual IPromise<bool> OnPurchaseBooster() = 0;  // false: not bought, and no store opens
};

class EndOfLevelWildBrickController final : public IEndOfLevelWildBrickController, public Tracked {
 public:
  void Init(Ref<EndOfLevelWildBrick> view) override;
  void FollowOffer() override;
  int Price() const override { return _offer->price.value_or(0); }
  IPromise<bool> OnPurchaseBooster() override;

 private:
  Routine Deliver(Ref<GameControl> board, Vec2 from, float delay);
  IPromise<bool> OpenStore();

  Ref<EndOfLevelWildBrick> _endOfLevelWildBrick;
  Shown<BoosterOffer> _offer;
  LazySLV<IGameBoosters> _gameBoosters;
  LazySLV<IStoreCatalogue> _storeCatalogue;
  LazySLV<ICoinOfferManager> _coinOfferManager;
  LazySLV<ICoroutineExecutor> _coroutineExecutor;
  LazySLV<IMessageHub> hub{"Game"};
};
