#include "analytics/app/TrackingSender.h"

#include "analytics/AnalyticsSink.h"
#include "framework/HybridDebug.h"

void TrackingSender::SendAnalyticsMessage(const std::string& name, const TrackingData& data) {
  JsonValue parameters = JsonValue::Object();
  for (auto& [key, text] : data) parameters.Set(key, text);
  AnalyticsSink::Record({Outlet::APP, name, std::move(parameters)});
}

void TrackingSender::SendErrorMessage(const std::string&, const TrackingData&) {
  HybridDebug::Log(DebugLogType::Log, "Tracking sender, send error message not implemented");
}
