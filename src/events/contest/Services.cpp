#include "events/contest/Services.h"

#include "events/contest/ContestService.h"

void RegisterContestServices(ContainerBuilder& builder) {
  builder.Register<ContestService>().As<IContestService>().SingleInstance();
}
