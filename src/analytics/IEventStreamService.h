// The game's way into its own event stream, while the server's flag `clientEventStream` is on. The analytics
// gateway and the app events take it; errors go to the stream directly. Main thread.
#pragma once

#include <functional>
#include <string>

class JsonValue;

class IEventStreamService {
 public:
  virtual ~IEventStreamService() = default;
  // `data` gives an object, or null. It is asked later, on another thread, and so must own what it tells.
  virtual void SendAsync(const std::string& eventName, std::function<JsonValue()> data) = 0;
  virtual void SendStoredEvents() = 0;
};
