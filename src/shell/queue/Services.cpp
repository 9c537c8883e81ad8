#include "shell/queue/Services.h"

#include "framework/ServiceContainer.h"
#include "shell/queue/QueueManager.h"

void RegisterQueueServices(ContainerBuilder& builder) {
  builder.Register<QueueManager>().As<IQueueManager>().SingleInstance();
}
