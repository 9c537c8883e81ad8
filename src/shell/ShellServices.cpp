#include "shell/ShellServices.h"

#include "framework/ServiceContainer.h"
#include "platform/AppTracking.h"
#include "shell/QueueManager.h"
#include "shell/UserLocation.h"
#include "shell/iOSTracking.h"

void RegisterShellServices(ContainerBuilder& builder) {
  builder.Register<QueueManager>().As<IQueueManager>().SingleInstance();
  builder.Register<UserLocation>().As<IUserLocation>().SingleInstance();
  builder.StandIn<NoAppTracking>().As<IAppTracking>();
  builder.Register<iOSTrackingService>().As<IiOSAddsTrackingService>().SingleInstance();
}
