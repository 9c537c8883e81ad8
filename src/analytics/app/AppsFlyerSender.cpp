/*
 * Filters app events down to the two retention names and either sends them at once or, when
 * offline, puts them into the tracking saves. SendStoredEvents later empties those saves through
 * the same Send. Other names are dropped without being stored.
 */
#include "analytics/app/AppsFlyerSender.h"

#include "analytics/app/TrackingSaves.h"
#include "analytics/app/TrackingSender.h"
#include "framework/IInternetConnectivity.h"
#include "framework/Json.h"
#include "platform/TelemetryKits.h"

void AppsFlyerSender::SendAnalyticsMessage(const std::string& name, const TrackingData& data) {
  if (!IsAppsFlyerEvent(name)) return;
  if (_connectivity->IsOnline())
    Send(name, data);
  else
    _trackingSaves->StoreAnalyticsMessage({name, data});
}

void AppsFlyerSender::SendStoredEvents() {
  auto& stored = _trackingSaves->GetStoredAnalytics();
  if (stored.empty() || !_connectivity->IsOnline()) return;
  // `stored` refers to the list inside the saves, which clearing replaces, so it must be cleared
  // only after the loop.
  for (auto& message : stored) Send(message.messageName, message.data);
  _trackingSaves->ClearStoredMessages();
}

void AppsFlyerSender::Send(const std::string& name, const TrackingData& data) {
  // The lambda holds its own copy of the data, as the caller's list or the stored message may be
  // gone by the time it runs.
  _kit->SendInAppEvent(name, [data] { return AsJson(data).Write(); });
}
