// The race's window: the time left, the track with a lane for each racer, a crowd that cheers, and the button
// that plays the next level or claims the prize. It is drawn anew with every board, and outlives the scenes,
// so that after a level the runners set off from where they were last seen. Leaving it on a race that is over
// claims the prize.
#pragma once

#include "events/dash/screens/DashParticipant.h"
#include "framework/ServiceLocator.h"
#include "shell/UIPopupWindow.h"

class Animator;
class Button;
class DashEventManager;
class DorraDashProgressInfoPopup;
class FxLanguage;

class DorraDashPlayerProgress final : public UIPopupWindow {
 public:
  void Open(float delay = 0, const PopupArgs& args = {}) override;
  void Close() override;
  void RequestClosing() override;
  void AdvanceDashGame();
  void ShowInfoTab(bool show);
  void FinishRace();  // closes when the runners have come to rest

  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  // What is worth a shout, the greatest last.
  enum class Moment { NONE, OPPONENT_ADVANCES, OVERTAKEN, PLAYER_ADVANCES, OVERTAKES, FINISHES };

  static Moment MomentOf(const DashParticipant::News& news, bool isUser);
  void UpdateTrackVisuals();
  void UpdateButton();
  Routine Commentate(Moment moment, float pause, float arrival);
  void Shout(std::string_view key);
  Routine PlayNextLevel();
  Routine CloseAtRest();
  void Depart(Leaving leaving);

  Ref<Button> joinLevel;
  Ref<FxLanguage> joinLevelTx, timetextTx, rulesTx, shoutTx;
  Ref<DorraDashProgressInfoPopup> infoTab;
  Ref<DashParticipant> laneTemplate;
  Ref<SceneObject> playersRoot;
  std::vector<Ref<SceneObject>> showOnComplete;  // while somebody has finished
  Ref<Animator> crowd, shout;
  LazySLV<DashEventManager> _dashManager;
  RoutineHandle starting, finishing, commentary;
  double openAt = 0, restAt = 0;  // game times: the window stands; all runners do
  std::string_view buttonKey = "PLAY_LEVEL";
  bool waitsForLevel = false, finishes = false;
};
