// The kit of the hosted game backend: a connection that logs a device in, carries requests and brings what
// the backend pushes. Everything travels as the text of a JSON object. Main thread only; no answer and no
// event comes inside the call that caused it.
#pragma once

#include <memory>
#include <string>

#include "engine/Callback.h"

class IRealTimeRelay;

class IHostedKit {
 public:
  virtual ~IHostedKit() = default;

  virtual bool Available() const = 0;
  virtual bool Authenticated() const = 0;  // ends with the connection
  // `request`: "DeviceAuthentication", "LogEvent", … There is always exactly one reply:
  // {errors, scriptData, …}. Where no answer came it has the error "error", and the work may or may not have
  // been done. What is sent again under the same `id` is not done twice, as far as the backend knows ids: a
  // refusal that followed a lost answer has the flag "repeated", and may mean that the work is done already.
  virtual void Send(const std::string& request, const std::string& id, const std::string& fields,
                    Callback<const std::string&> reply) = 0;
  virtual void Update() = 0;  // once a frame, by whoever uses it: replies and events come from here
  virtual std::unique_ptr<IRealTimeRelay> NewRelay() = 0;  // none where the backend has no relay

  Event<bool> GameSparksAvailable;                          // true after every connect
  Event<const std::string&> GameSparksAuthenticated;        // the player's id
  Event<const std::string&, const std::string&> OnMessage;  // its class and its data
};

struct GameSparksSettings {
  bool previewBuild = false;  // asks for the backend's preview stage at the login
  bool debugBuild = false;    // logs the name of every request
  static GameSparksSettings& Get();
};
