#include "events/dash/screens/DorraDashList.h"

#include "engine/Widgets.h"
#include "events/dash/DashEventManager.h"
#include "events/dash/screens/DashEventAvatars.h"
#include "events/dash/screens/DashListItem.h"
#include "framework/GeneralFunctions.h"
#include "fx/FxLanguage.h"
#include "shell/PopupManager.h"
#include "shell/UIGenericPopUp.h"

static const Register<DorraDashList> type;

static constexpr float RowAfterRow = 0.09f;  // seconds

void DorraDashList::Bind(Fields& f) {
  UIPopupWindow::Bind(f);
  f("rowTemplate", rowTemplate)("dashParticipantContainer", dashParticipantContainer)("timerOb", timerOb);
  f("waitingOb", waitingOb)("failedOb", failedOb)("failedTx", failedTx);
  f("timetext", timetext)("rulesTx", rulesTx)("joinButton", joinButton)("Play", &DorraDashList::Play);
}

// ---- Coming and going

void DorraDashList::Open(float delay, const PopupArgs& args) {
  if (IsOpen()) return;
  UIPopupWindow::Open(delay, args);
  for (auto& row : dashParticipantContainer->Children()) Destroy(row);
  timerOb->SetActive(false);
  const DashEventData* race = _dashManager->CurrrentEventData();
  rulesTx->Owner()->SetActive(race);
  if (race) rulesTx->SetTagTextAndValue("DASH_RULES", race->config.levelsPerEvent);
  _dashManager->DorraDashTournament->LeadboardJoinError.Add(*this, &DorraDashList::TournamentJoinError);
  _dashManager->OnTournamentEnded.Add(*this, &DorraDashList::Close);
  _dashManager->PauseUpdate(false);
  joining = StartRoutine(JoinTournament());
}

void DorraDashList::Play() {
  if (!IsOpen()) return;
  ClickSound();
  if (!joinedInTournament) {
    joining = StartRoutine(JoinTournament());
    return;
  }
  SendAnaliticsEvent();
  StopListening();
  Leave({.mapButtons = false, .queue = false});
  PopupManager::Instance()->OpenDelay(PopupName::PlokieDashUIComponents, 0.2f);
}

void DorraDashList::CloseX() {
  if (IsOpen()) SendAnaliticsEvent();
  UIPopupWindow::CloseX();
}

void DorraDashList::Close() {
  if (!IsOpen()) return;
  StopListening();
  UIPopupWindow::Close();
  _dashManager->ForgetPaidRace();
}

void DorraDashList::StopListening() {
  joining.Stop();
  joinedInTournament = false;
  _dashManager->OnUpdate.RemoveOwner(*this);
  _dashManager->OnTournamentEnded.RemoveOwner(*this);
  _dashManager->DorraDashTournament->LeadboardJoinError.RemoveOwner(*this);
  _dashManager->PauseUpdate(true);
}

void DorraDashList::SendAnaliticsEvent() {
  if (auto* board = _dashManager->CurrentLeaderBoard())
    _dashManager->AnaliticsEvents.JoinNewTournament(*board);
}

// ---- Joining

Routine DorraDashList::JoinTournament() {
  failedOb->SetActive(false);
  failedTx->SetTagText("CONNECT_FAILED_INFO");
  waitingOb->SetActive(true);
  joinButton->interactable = false;
  joinedInTournament = co_await _dashManager->JoinActiveTournament();
  joinButton->interactable = true;
  waitingOb->SetActive(false);
  failedOb->SetActive(!joinedInTournament);
  if (!joinedInTournament) co_return;
  timerOb->SetActive(true);
  _dashManager->OnUpdate.Add(*this, &DorraDashList::UpdatePlayerList);
  UpdatePlayerList();
}

void DorraDashList::TournamentJoinError(const std::string&, const TournamentException& error) {
  // It runs by the device's clock only.
  if (error.ErrorCode == DorraDashServerError::EventNotRunning) failedTx->SetTagText("DASH_NOT_RUNNING");
  if (error.ErrorCode == DorraDashServerError::InternalServerError)
    PopupManager::Instance()->Open(
        PopupName::GenericPopUp,
        UIGenericPopUpArg{"TRY_AGAIN_INTSERVER_ERROR_TITLE", "TRY_AGAIN_INTSERVER_ERROR_BODY", "OKAY"});
  HybridDebug::Log(DebugLogType::Warning, "[PlokieDash] Exception on Tournamnet Join of type {}. {}",
                   EnumName(error.ErrorCode), error.what());
}

// ---- What it shows

void DorraDashList::UpdatePlayerList() {
  if (!_dashManager->CurrentLeaderBoard()) return;
  if (_dashManager->IsPaid()) rulesTx->SetTagText("DASH_PAID");
  const auto avatars = DashEventAvatars::Load();
  int index = 0, newcomers = 0;
  for (const auto& racer : _dashManager->LineUp().Lanes()) {
    if (index == dashParticipantContainer->ChildCount())
      Instantiate(rowTemplate, dashParticipantContainer)->SetLane(index);
    const auto row = dashParticipantContainer->Child(index++)->Get<DashListItem>();
    if (!racer) {
      row->SetPlayerIdel(true);
      continue;
    }
    if (!row->Shows(*racer)) row->Arrive(RowAfterRow * float(++newcomers));
    row->SetValues(*racer, racer->Avatar(*avatars));
  }
}

void DorraDashList::OnUpdate() {
  const DashEventData* race = joinedInTournament ? _dashManager->CurrentTournamentConfiguration() : nullptr;
  if (race)
    timetext->SetText(GeneralFunctions::TimeStampToString(std::max<std::int64_t>(race->GetTimeLeft(), 0)));
}
