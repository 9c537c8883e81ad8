// Grants the coins of a bonus level and goes back to the map, where they fly to the balance.
#pragma once

#include "engine/Component.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"

struct OpenCoinOfferTabMessage;

class DoorCoins final : public Component {
 public:
  void OnEnable() override;
  void OnDisable() override;

 private:
  void OnCoins(const OpenCoinOfferTabMessage& message);
  LazySLV<IMessageHub> hub{"Game"};
};
