#include "analytics/stream/EventStreamService.h"

#include "engine/Time.h"
#include "eventstream/ZkvEventStream.h"

void EventStreamService::SendAsync(const std::string& eventName, const JsonValue& data) {
  if (!_plokConfigurations.FeatureFlags()->clientEventStream) return;
  JsonValue fields = data;
  for (std::string_view name : {"zkvID", "sdkVersion", "userIDFA", "commonABTesting", "platform"})
    fields.Remove(name);
  if (!fields.Has("eventName")) fields.Set("eventName", eventName);
  if (!fields.Has("ts")) fields.Set("ts", std::to_string(Calendar::UtcMilliseconds()));
  _eventStream->SendAsync({eventName, std::move(fields)});
}

void EventStreamService::SendStoredEvents() { _eventStream->SendStoredEvents(); }
