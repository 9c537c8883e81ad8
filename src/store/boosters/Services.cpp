#include "store/boosters/Services.h"

#include "framework/ServiceContainer.h"
#include "store/boosters/TabBoosterStoreController.h"

void RegisterBoosterStoreServices(ContainerBuilder& builder) {
  // From the start: it is opened by a message.
  builder.Register<TabBoosterStoreController>().SingleInstance().AutoActivate();
}
