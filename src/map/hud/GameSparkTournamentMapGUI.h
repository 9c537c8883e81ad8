// Drives the star tournament from the map: asks its manager for news, shows its button with rank and time,
// and queues its invitation and, now and then, its board. The hat trick's button comes and goes with it.
#pragma once

#include "framework/ServiceLocator.h"
#include "map/hud/ITournamentMapGUI.h"

class IQueueManager;
class IStarTournamentManager;
class MapGUI;
class UITournamentButton;

class GameSparkTournamentMapGUI final : public ITournamentMapGUI {
 public:
  GameSparkTournamentMapGUI(MapGUI& mapGUI, Ref<UITournamentButton> tournamentButton);

  void Init() override;
  void Update() override;
  void StarTournamentPopupSeen();
  void OnTournamentSeen();
  void HatTrickPopupSeen();

 private:
  void UpdateHatTrick();
  bool IsReady();
  void UpdateIcon();
  void UpdateRankAndTimer();
  void CheckRunningTournament();

  MapGUI& hud;  // owns this
  Ref<UITournamentButton> button;
  LazySLV<IQueueManager> _queueManager;
  LazySLV<IStarTournamentManager> _starTournamentManager;
};
