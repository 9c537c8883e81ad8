/*
 * Tells the container which class stands behind each interface of the app events. PlokAnalytics is
 * built with the tracking sender, and that with the AppsFlyer sender.
 */
#include "analytics/app/Services.h"

#include "analytics/app/AppsFlyerSender.h"
#include "analytics/app/PlokAnalytics.h"
#include "analytics/app/TrackingSaves.h"
#include "analytics/app/TrackingSender.h"
#include "platform/LocalTelemetry.h"

void RegisterAppEventServices(ContainerBuilder& builder) {
  builder.Register<LocalAnalyticsKit>().As<IAnalyticsKit>().SingleInstance();
  builder.Register<LocalEngineAnalyticsKit>().As<IEngineAnalyticsKit>().SingleInstance();
  builder.Register<LocalAttributionKit>().As<IAttributionKit>().SingleInstance();
  builder.Register<LocalCrashKit>().As<ICrashKit>().SingleInstance();

  // Must stay a single instance: it keeps its list in memory and writes it out whole, so a second
  // one would overwrite what the first had stored.
  builder.Register<TrackingSaves>().As<ITrackingSaves>().SingleInstance();
  builder.Register<AppsFlyerSender>().As<IAppsFlyerSender>().SingleInstance();
  builder.Register<TrackingSender>().As<ITrackingSender>().SingleInstance();
  builder.Register<PlokAnalytics>().As<IPlokAnalytics>().SingleInstance();
}
