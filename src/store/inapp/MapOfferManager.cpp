#include "store/inapp/MapOfferManager.h"

#include "data/Level.h"
#include "data/state/LevelState.h"
#include "data/state/ProgramState.h"
#include "framework/Async.h"
#include "framework/CoroutineExecutor.h"
#include "store/IInAppMessageManager.h"
#include "store/PlokInAppMessageType.h"
#include "store/inapp/InAppMessageService.h"

static constexpr int minPlayerLevel = 15;  // offers begin after it
static constexpr auto MapIcon = PlokInAppMessageType::mapIcon;

IPromise<> MapOfferManager::GetInApps() {
  const std::size_t count = co_await inAppMessageService->Count(MapIcon);
  building.Stop();
  const auto& level = levelState.currentLevel;
  if (count > 0 && inAppManager->IsTypeEnabled(MapIcon) && level && level->num > minPlayerLevel) {
    building = coroutineExecutor->Run(BuildOffers());
  } else {
    AvailableOffers.clear();
    RemoveOffer();
  }
}

// An offer for money has no icon as long as it has no price. One that this game can't use, or whose picture
// doesn't come, keeps no other waiting.
Routine MapOfferManager::BuildOffers() {
  inAppManager->UpdateInAppMessages({MapIcon});
  co_await Until(
      [this] { return programState.scene == SceneName::Map && !inAppManager->IsUpdating(MapIcon); });
  AvailableOffers = inAppManager->GetInAppMessages({MapIcon});
  std::erase_if(AvailableOffers, [](auto& offer) {
    const auto product = offer->Message.Product();
    return product && product->costSt.empty();
  });
  CreateOfferOnMap(AvailableOffers);
}
