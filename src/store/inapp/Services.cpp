#include "store/inapp/Services.h"

#include "framework/ServiceContainer.h"
#include "store/inapp/CoinOffersManager.h"
#include "store/inapp/InAppMessageManager.h"
#include "store/inapp/InAppMessageService.h"
#include "store/inapp/MapOfferManager.h"
#include "store/inapp/PlokInAppMessageCommand.h"

void RegisterInAppServices(ContainerBuilder& builder) {
  builder.Register<InAppMessageService>().SingleInstance();
  builder.Register<InAppMessageManager>().As<IInAppMessageManager>().SingleInstance();
  builder.Register<PlokInAppMessageCommand>().As<IInAppMessageCommand>();
  builder.Register<CoinOffersManager>().As<ICoinOfferManager>().SingleInstance();
  builder.Register<MapOfferManager>().SingleInstance();
}
