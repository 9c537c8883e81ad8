#include "map/hud/GameSparkTournamentMapGUI.h"

#include "data/PlokConfigurations.h"
#include "data/state/HatTrickState.h"
#include "data/state/ProgressState.h"
#include "data/state/SocialState.h"
#include "events/EventTime.h"
#include "events/IStarTournamentConfig.h"
#include "events/IStarTournamentManager.h"
#include "events/UITournamentButton.h"
#include "map/Map.h"
#include "map/MapGUI.h"
#include "map/hud/GameSparkTournamentGUIInfo.h"
#include "map/hud/MapGUICoinsButton.h"
#include "map/hud/MapGUIHatTrickButton.h"
#include "shell/IQueueManager.h"
#include "shell/MainManager.h"
#include "social/PlayerName.h"

using enum StarTournamentState;

static constexpr std::int64_t Hour = 3'600'000;  // milliseconds

GameSparkTournamentMapGUI::GameSparkTournamentMapGUI(MapGUI& mapGUI, Ref<UITournamentButton> tournamentButton)
    : hud(mapGUI), button(tournamentButton) {}

void GameSparkTournamentMapGUI::Init() { PlayerName::Fetch(); }

void GameSparkTournamentMapGUI::Update() {
  UpdateHatTrick();
  auto& tournament = *_starTournamentManager;
  const bool ready = IsReady();
  if (tournament.WaitingForBonus() || (ready && tournament.StarTournamentState() == Finished))
    tournament.ShowRewardPopup(false);
  const auto state = tournament.StarTournamentState();
  if (!ready || state == Joining || state == Updating || state == Claimed) {
    if (state == Claimed) UpdateRankAndTimer();  // its button goes
    return;
  }
  tournament.GetTournamentData();
  if (state == None) return;
  UpdateIcon();
  UpdateRankAndTimer();
  CheckRunningTournament();
}

void GameSparkTournamentMapGUI::UpdateHatTrick() {
  auto& hat = MapGUIHatTrickButton::Instance;
  const bool enabled = MainManager::IsHatTrickEnabled();
  if (hat) {
    hat->SetOpen(enabled);
    hat->Set();
  }
  if (!enabled || hatTrickState.hatTrickSeen) return;
  _queueManager->AddToQueue(QueueTab::HAT_TRICK_NOTE, true);
  if (hat) hat->SetTimer("");
}

bool GameSparkTournamentMapGUI::IsReady() {
  auto& tournament = *_starTournamentManager;
  return progressState.worldLevelNum >= LazySLV<IStarTournamentConfig>()->MinLevel() &&
         tournament.IsLocalDataReady() && tournament.StartupResultsShown() && tournament.TournamentReady() &&
         MainManager::UserNameSet();
}

// The button is there only for a tournament whose invitation the player has seen.
void GameSparkTournamentMapGUI::UpdateIcon() {
  auto& seen = GameSparkTournamentGUIInfo::Get();
  const bool isNew = seen.LastTournamentSeen() != _starTournamentManager->TournamentID();
  const bool visible = _starTournamentManager->IsVisible();
  if (button) button->SetOpen(visible && !isNew);
  if (!isNew || !visible || _queueManager->Contains(QueueTab::STAR_TOURNAMENT_JOIN)) return;
  _queueManager->AddToQueue(QueueTab::STAR_TOURNAMENT_JOIN, true);
  seen.LastTournamentSeenTime = Calendar::UtcMilliseconds();
  seen.lastRank = seen.lastScore = 0;
}

void GameSparkTournamentMapGUI::UpdateRankAndTimer() {
  auto& tournament = *_starTournamentManager;
  tournament.FollowTime();
  const float left = tournament.TimeToFinishSeconds();
  const auto state = tournament.StarTournamentState();
  if (!button) return;
  const bool runs = left >= 1 && state != Finished;
  if ((runs || state == Claimed) && button->GetRewardReadyActive()) button->SetRewardReady(false);
  if (!button->IsOpen()) return;
  if (runs) {
    button->SetTimer(EventTimeText(left));
  } else if (state == Claimed) {
    return button->PopOut(0);
  } else {
    button->SetTimerTag("FINISHED");
    if (state == Claim && !tournament.IsGettingPreviousLeaderboard()) {
      // The results may be there from an earlier visit to the map, whose button is gone.
      if (tournament.previousLeaderboardRowData().empty())
        tournament.PopulateResults({*button, [shown = button] { shown->SetRewardReady(true); }});
      else
        button->SetRewardReady(true);
    }
  }
  button->SetRank(int(tournament.CurrentRank()));
}

// The board shows itself after an hour, or when the player's stars have changed the rank; never over
// something else.
void GameSparkTournamentMapGUI::CheckRunningTournament() {
  auto& tournament = *_starTournamentManager;
  if (!tournament.IsVisible() || tournament.TimeToFinishSeconds() < 1) return;
  const auto& seen = GameSparkTournamentGUIInfo::Get();
  const bool rankHasChanged =
      tournament.CurrentRank() != seen.lastRank && tournament.CurrentScore() != seen.lastScore;
  // A clock that was ahead has seen it in the future.
  const std::int64_t ago = Calendar::UtcMilliseconds() - seen.LastTournamentSeenTime;
  if (!rankHasChanged && std::abs(ago) < Hour) return;
  auto& coins = MapGUICoinsButton::Instance;
  if (!hud.IsOpen() || !Map::Instance || !Map::Instance->dragActive || !_queueManager->IsEmpty() || !coins ||
      coins->IsAnimatingCoins())
    return;
  OnTournamentSeen();
  _queueManager->AddToQueue(QueueTab::STAR_TOURNAMENT_RUNNING, true);
}

void GameSparkTournamentMapGUI::StarTournamentPopupSeen() {
  GameSparkTournamentGUIInfo::Get().StoreTournament(_starTournamentManager->TournamentID());
}

void GameSparkTournamentMapGUI::OnTournamentSeen() {
  auto& seen = GameSparkTournamentGUIInfo::Get();
  seen.lastRank = int(_starTournamentManager->CurrentRank());
  seen.lastScore = _starTournamentManager->CurrentScore();
  seen.LastTournamentSeenTime = Calendar::UtcMilliseconds();
  seen.StoreStanding();
}

void GameSparkTournamentMapGUI::HatTrickPopupSeen() { hatTrickState.hatTrickSeen = true; }
