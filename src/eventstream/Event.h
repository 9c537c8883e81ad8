// An event of the stream, and the least that a stream does with one. The library knows nothing of the game;
// DefaultContainer.h puts it together.
#pragma once

#include <string>

#include "framework/Json.h"

namespace eventstream {

struct Event {
  std::string Name;
  JsonValue Fields;  // an object, in the order of adding
  bool operator==(const Event&) const = default;
};

// Markers that a host may send.
namespace Events {
inline Event BEFORE_SESSION() { return {"BEFORE_SESSION", JsonValue::Object()}; }
inline Event LOGGED_IN() { return {"LOGGED_IN", JsonValue::Object()}; }
}  // namespace Events

class IEventStream {
 public:
  virtual ~IEventStream() = default;
  virtual void SendAsync(Event event) = 0;  // waits for no disk and no network
  virtual void Flush() = 0;

  void SendImmediatelyAsync(Event event) {
    SendAsync(std::move(event));
    Flush();
  }
};

class NullEventStream final : public IEventStream {
 public:
  void SendAsync(Event) override {}
  void Flush() override {}
};

}  // namespace eventstream
