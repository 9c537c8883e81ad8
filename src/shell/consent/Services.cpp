#include "shell/consent/Services.h"

#include "framework/ServiceContainer.h"
#include "shell/consent/UserLocation.h"
#include "shell/consent/ZandrimaConsentService.h"

void RegisterConsentServices(ContainerBuilder& builder) {
  builder.Register<UserLocation>().As<IUserLocation>().SingleInstance();
  builder.Register<PlayerPrefsUserResponseStore>().As<IUserResponseStore>().SingleInstance();
  builder.Register<ZandrimaConsentService>().As<IZandrimaConsentService>().SingleInstance();
}
