// Carries packets between the players of one match. Made by the hosted kit, owned by whoever plays the match.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/Callback.h"

enum class DeliveryIntent { RELIABLE, UNRELIABLE };

struct RTPacket {
  int opCode = 0;
  int sender = 0;  // a peer's number, filled in by the relay
  // The structured data under key 1 is a text or a number.
  std::optional<std::string> text;
  std::optional<int> number;
  std::string stream;  // the payload's bytes
};

class IRealTimeRelay {
 public:
  struct Handlers {
    Callback<int> peerConnected, peerDisconnected;
    Callback<bool> ready;
    Callback<const RTPacket&> packet;
  };
  virtual ~IRealTimeRelay() = default;

  virtual void Configure(const std::string& matchFoundMessage, Handlers handlers) = 0;
  virtual void Connect() = 0;
  virtual void Disconnect() = 0;
  virtual bool Ready() const = 0;
  // No target peers: to all.
  virtual void Send(const RTPacket& packet, DeliveryIntent intent, const std::vector<int>& targetPeers) = 0;
};
