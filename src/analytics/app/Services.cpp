#include "analytics/app/Services.h"

#include "analytics/app/PlokAnalytics.h"
#include "analytics/app/TrackingSender.h"
#include "framework/ServiceContainer.h"

void RegisterAppEventServices(ContainerBuilder& builder) {
  builder.Register<TrackingSender>().As<ITrackingSender>().SingleInstance();
  builder.Register<PlokAnalytics>().As<IPlokAnalytics>().SingleInstance();
}
