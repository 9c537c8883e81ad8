#include "events/tournament/TournamentButton.h"

#include "data/state/MapState.h"
#include "data/state/ProgramState.h"
#include "data/state/SocialState.h"
#include "engine/Time.h"
#include "engine/Widgets.h"
#include "events/IStarTournamentManager.h"
#include "events/tournament/StarTournamentAssets.h"
#include "fx/FxLanguage.h"
#include "fx/WindowFx.h"
#include "shell/IMapStage.h"
#include "shell/IQueueManager.h"
#include "shell/MainManager.h"
#include "shell/PopupManager.h"
#include "shell/UIOverlay.h"
#include "social/PlayerName.h"
#include "social/UISetName.h"

static const Register<TournamentButton> type;

void TournamentButton::Bind(Fields& f) {
  f("m_popInOut", m_popInOut)("pumpFx", pumpFx)("m_trophyImage", m_trophyImage)("rankOb", rankOb);
  f("m_rankingText", m_rankingText)("m_timerText", m_timerText)("_rewardReadyIcon", _rewardReadyIcon);
  f("Open", &TournamentButton::OnClick);
}

// ---- What it shows

void TournamentButton::PopIn(float delay) {
  if (std::exchange(isOpen, true)) return;
  m_trophyImage->sprite = StarTournamentAssets::Load()->GetTrophySprite(socialState.currentLeague);
  m_popInOut->Open(delay);
  PlayerName::Fetch();
}

void TournamentButton::PopOut(float delay) {
  if (std::exchange(isOpen, false)) m_popInOut->Close(delay);
}

void TournamentButton::SetTimer(std::string_view text) { m_timerText->SetText(text); }
void TournamentButton::SetTimerTag(std::string_view key) { m_timerText->SetTagText(key); }

void TournamentButton::SetRank(int rank) {
  rankToShow = std::max(rank, NoRank);
  const bool starsAreComing = rankTimer > 0 || mapState.addStarsToLevel > 0 || mapState.advanceLevelExtra;
  if (rankToShow == NoRank || !starsAreComing) ShowRank();
}

void TournamentButton::OnUpdate() {
  if (rankTimer <= 0) return;
  rankTimer -= Time::Delta();
  if (rankTimer <= 0) ShowRank();
}

void TournamentButton::ShowRank() {
  rankOb->SetActive(rankToShow != NoRank);
  if (std::exchange(currentRank, rankToShow) == rankToShow || rankToShow == NoRank) return;
  m_rankingText->SetText(rankToShow);
  pumpFx->Init();
}

// ---- The tap

void TournamentButton::Open(bool clickSound) {
  LazySLV<IStarTournamentManager> tournament;
  const bool mapIsFree =
      programState.scene == SceneName::Map && IMapStage::Instance && IMapStage::Instance->dragActive;
  if (!mapIsFree || !tournament->IsVisible()) return LazySLV<IQueueManager>()->OnContinueQueue();
  if (clickSound) StackableWindow::ClickSound();
  if (clickSound && tournament->leaderboardRowData().empty()) UIOverlay::ShowFloatingText("TRY_LATER");

  const auto popups = PopupManager::Instance();
  if (MainManager::UserNameSet()) return popups->Open(PopupName::UITournament);
  const auto openBoard = [](const std::string& name) {
    if (!name.empty()) socialState.userName = name;
    PopupManager::Instance()->Open(PopupName::UITournament);
  };
  popups->GetPopup<UISetName>(PopupName::UISetName)->SetCallback({*this, openBoard});
  popups->Open(PopupName::UISetName);
  if (!PopupManager::IsOpen(PopupName::UISetName)) LazySLV<IQueueManager>()->OnContinueQueue();
}
