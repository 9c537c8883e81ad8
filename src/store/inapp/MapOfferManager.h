// Finds the messages that stand as icons on the map, anew at each visit.
#pragma once

#include "framework/Promise.h"
#include "framework/ServiceLocator.h"
#include "store/inapp/InAppMessage.h"

class ICoroutineExecutor;
class IInAppMessageManager;
class InAppMessageService;

class MapOfferManager final : public Tracked {
 public:
  using Offers = std::vector<std::shared_ptr<InAppMessageInformation>>;

  IPromise<> GetInApps();

  Offers AvailableOffers;
  Event<const Offers&> CreateOfferOnMap;
  Event<> RemoveOffer;

 private:
  Routine BuildOffers();

  RoutineHandle building;
  LazySLV<IInAppMessageManager> inAppManager;
  LazySLV<InAppMessageService> inAppMessageService;
  LazySLV<ICoroutineExecutor> coroutineExecutor;
};
