#include "shell/tracking/Services.h"

#include "framework/ServiceContainer.h"
#include "shell/tracking/iOSTrackingService.h"

void RegisterTrackingServices(ContainerBuilder& builder) {
  builder.StandIn<NoAppTracking>().As<IAppTracking>();
  builder.Register<iOSTrackingService>().As<IiOSAddsTrackingService>().SingleInstance();
}
