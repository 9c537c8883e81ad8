#include "store/commands/Services.h"

#include "framework/ServiceContainer.h"
#include "store/commands/PlokCommandExecutor.h"

void RegisterCommandServices(ContainerBuilder& builder) {
  builder.Register<PlokCommandExecutor>().As<ICommandExecutor>().SingleInstance();
}
