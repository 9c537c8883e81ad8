// The list of starters. Opening it joins the race; it shows who runs in which lane, fills free lanes as
// others join, and leads on to the track.
#pragma once

#include "framework/Promise.h"
#include "framework/ServiceLocator.h"
#include "shell/UIPopupWindow.h"

class Button;
class DashEventManager;
class DashListItem;
class FxLanguage;
struct TournamentException;

class DorraDashList final : public UIPopupWindow {
 public:
  void Open(float delay = 0, const PopupArgs& args = {}) override;
  void Close() override;
  void CloseX() override;
  void Play();  // after a join that has failed, it tries again

  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  Routine JoinTournament();
  void TournamentJoinError(const std::string& id, const TournamentException& error);
  void UpdatePlayerList();
  void SendAnaliticsEvent();
  void StopListening();

  Ref<DashListItem> rowTemplate;
  Ref<SceneObject> dashParticipantContainer, timerOb, waitingOb, failedOb;
  Ref<FxLanguage> timetext, rulesTx, failedTx;
  Ref<Button> joinButton;
  LazySLV<DashEventManager> _dashManager;
  RoutineHandle joining;
  bool joinedInTournament = false;
};
