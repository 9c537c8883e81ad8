/*
 * Records each app event for the stream as a JSON object, then offers the same name and pairs to
 * the AppsFlyer sender, which picks its own. Only that second way has a store for offline times,
 * which SendStoredEvents empties.
 */
#include "analytics/app/TrackingSender.h"

#include "analytics/AnalyticsSink.h"
#include "analytics/app/AppsFlyerSender.h"
#include "framework/HybridDebug.h"

JsonValue AsJson(const TrackingData& data) {
  JsonValue object = JsonValue::Object();
  for (auto& [key, text] : data) object.Set(key, text);
  return object;
}

void TrackingSender::SendAnalyticsMessage(const std::string& name, const TrackingData& data) {
  AnalyticsSink::Record({Outlet::APP, name, AsJson(data)});
  _appsFlyerSender->SendAnalyticsMessage(name, data);
}

void TrackingSender::SendErrorMessage(const std::string&, const TrackingData&) {
  HybridDebug::Log(DebugLogType::Log, "Tracking sender, send error message not implemented");
}

void TrackingSender::SendStoredEvents() { _appsFlyerSender->SendStoredEvents(); }
