/*
 * Wraps each event in a function that the stream calls later, so the caller's thread only reads
 * the flag and the clock. PrepareEvent then completes the fields and removes those not wanted.
 */
#include "analytics/stream/EventStreamService.h"

#include "data/records/FeatureFlags.h"
#include "engine/Time.h"
#include "eventstream/ZkvEventStream.h"

namespace {
eventstream::Event PrepareEvent(const std::string& eventName, JsonValue fields,
                                std::int64_t utcMilliseconds) {
  // A name or time that the data brings along wins over the one given here.
  if (!fields.Has("eventName")) fields.Set("eventName", eventName);
  if (!fields.Has("ts")) fields.Set("ts", std::to_string(utcMilliseconds));
  for (auto name : {"zkvID", "sdkVersion", "userIDFA", "commonABTesting", "platform"}) fields.Remove(name);
  return {eventName, std::move(fields)};
}
}  // namespace

void EventStreamService::SendAsync(const std::string& eventName, std::function<JsonValue()> data) {
  // Checked at the call: an event already handed over still goes out if the flag is turned off
  // later.
  if (!_plokConfigurations.FeatureFlags()->clientEventStream) return;
  // The time is taken now, or `ts` would tell when the other thread got round to it.
  _eventStream->SendDeferred([eventName, data = std::move(data), now = Calendar::UtcMilliseconds()] {
    return PrepareEvent(eventName, data(), now);
  });
}

void EventStreamService::SendStoredEvents() { _eventStream->SendStoredEvents(); }
