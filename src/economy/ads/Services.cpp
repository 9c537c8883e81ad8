#include "economy/ads/Services.h"

#include "economy/ads/AdsManager.h"
#include "economy/ads/OwnFilms.h"
#include "framework/ServiceContainer.h"

void RegisterAdsServices(ContainerBuilder& builder) {
  builder.Register<OwnFilms>().As<IRewardedVideos>().As<IPrivacyMetadata>().SingleInstance();
  builder.Register<AdsManager>().As<IAdsManager>().SingleInstance();
}
