#include "shell/ShellServices.h"

#include "framework/ServiceContainer.h"
#include "platform/AppTracking.h"
#include "shell/QueueManager.h"
#include "shell/consent/UserLocation.h"
#include "shell/consent/ZandrimaConsentService.h"
#include "shell/iOSTracking.h"

void RegisterShellServices(ContainerBuilder& builder) {
  builder.Register<QueueManager>().As<IQueueManager>().SingleInstance();
  builder.Register<UserLocation>().As<IUserLocation>().SingleInstance();
  builder.Register<PlayerPrefsUserResponseStore>().As<IUserResponseStore>().SingleInstance();
  builder.Register<ZandrimaConsentService>().As<IZandrimaConsentService>().SingleInstance();
  builder.Register<NoAppTracking>().As<IAppTracking>().SingleInstance();
  builder.Register<iOSTrackingService>().As<IiOSAddsTrackingService>().SingleInstance();
}
