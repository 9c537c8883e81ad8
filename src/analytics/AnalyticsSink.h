// The one place that every analytics event passes on its way out. The typed functions of this folder fill
// it; the game calls those, not this. Main thread.
#pragma once

#include <functional>
#include <string>

#include "framework/Json.h"

// Who is told.
enum class Outlet {
  SERVICE,       // the analytics service and the event stream
  SERVICE_ONLY,  // the analytics service
  APP,           // the event stream
  ENGINE,        // the engine's analytics service: a custom event,
  SCREEN_VISIT,  // a visit of the screen with that name,
  STORE_ITEM,    // a click on the item with that id
};

struct AnalyticsEvent {
  Outlet outlet;
  std::string name;
  JsonValue parameters;  // an object, in the order of adding; null for an event without data
};

class AnalyticsSink {
 public:
  static void Record(AnalyticsEvent event);
  // The frame only takes the values down: each outlet makes the object on a thread of its own.
  static void Record(Outlet outlet, const std::string& name, std::function<JsonValue()> parameters);

  struct State {
    std::function<void(const AnalyticsEvent&)> listener;  // sees each event first
  };
  static inline State state;
};
