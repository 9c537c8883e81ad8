#include "shell/ShellServices.h"

#include "framework/ServiceContainer.h"
#include "shell/QueueManager.h"

void RegisterShellServices(ContainerBuilder& builder) {
  builder.Register<QueueManager>().As<IQueueManager>().SingleInstance();
}
