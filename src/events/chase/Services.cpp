#include "events/chase/Services.h"

#include "events/chase/ChaseEventManager.h"

void RegisterChaseServices(ContainerBuilder& builder) {
  builder.Register<ChaseEventManager>().SingleInstance();
}
