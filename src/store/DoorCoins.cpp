#include "store/DoorCoins.h"

#include "data/GameState.h"
#include "messages/Store.h"
#include "shell/Curtain.h"
#include "shell/MainManager.h"

static const Register<DoorCoins> type;

void DoorCoins::OnEnable() {
  if (hub) hub->Subscribe<OpenCoinOfferTabMessage>(*this, &DoorCoins::OnCoins);
}
void DoorCoins::OnDisable() {
  if (hub) hub->UnsubscribeAll(*this);
}

void DoorCoins::OnCoins(const OpenCoinOfferTabMessage& message) {
  auto& game = mainState;
  game.flyingCoins = message.CoinAmount;
  MainManager::SetCoinsGain(message.CoinAmount, "DOOR_" + std::to_string(game.worldLevelId));
  if (Curtain::Instance) Curtain::Instance->GoToScene("Map", true);
}
