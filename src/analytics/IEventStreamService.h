// The game's way into its own event stream, while the server's flag `clientEventStream` is on. The analytics
// gateway and the app events take it; errors go to the stream directly. Main thread.
#pragma once

#include <string>

class JsonValue;

class IEventStreamService {
 public:
  virtual ~IEventStreamService() = default;
  virtual void SendAsync(const std::string& eventName, const JsonValue& data) = 0;  // an object, or null
  virtual void SendStoredEvents() = 0;
};
