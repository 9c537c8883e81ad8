#include "events/dash/Services.h"

#include "events/dash/DashEventManager.h"

void RegisterDashServices(ContainerBuilder& builder) {
  builder.Register<PlokDashTournament>().SingleInstance();
  builder.Register<DashEventManager>().As<IDashEventManager>().As<DashEventManager>().SingleInstance();
}
