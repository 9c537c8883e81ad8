// Shows the race's button while a race is on for a player of this level, with the player's place and the time
// left.
#pragma once

#include "framework/ServiceLocator.h"
#include "map/hud/ITournamentMapGUI.h"

class IDashEventManager;
class IInternetConnectivity;
class UIPlokieDashButton;

class DashMapGUI final : public ITournamentMapGUI {
 public:
  explicit DashMapGUI(Ref<UIPlokieDashButton> dashButton);

  void Update() override;

 private:
  void UpdateRankAndTimer();
  bool ShouldShow();

  Ref<UIPlokieDashButton> button;
  LazySLV<IDashEventManager> _dashManager;
  LazySLV<IInternetConnectivity> _internetConnectivity;
};
