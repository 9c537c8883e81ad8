// The board of the running star tournament, with the time left. When that is up and there is something to
// claim, closing it leads to the results.
#include "data/state/SocialState.h"
#include "events/EventTime.h"
#include "events/tournament/StarTournamentAssets.h"
#include "events/tournament/TournamentBoard.h"
#include "fx/FxLanguage.h"
#include "shell/PopupManager.h"
#include "social/LeagueHelpOpening.h"

namespace {

class UITournament final : public TournamentBoard {
 public:
  void Open(float delay, const PopupArgs& args) override {
    TournamentBoard::Open(delay, args);
    timer.Stop();
    if (IsOpen()) timer = StartRoutine(FollowTheTime());
  }

  void CloseX() override {
    if (!IsOpen()) return;
    if (tournament->StarTournamentState() == StarTournamentState::Claim) {
      tournament->OnClickOpenReward();
      PopupManager::Instance()->Open(PopupName::UITournamentResults);
    }
    TournamentBoard::CloseX();
  }

  void Close() override {
    timer.Stop();
    TournamentBoard::Close();
  }

  void Bind(Fields& f) override {
    TournamentBoard::Bind(f);
    f("_timerTx", _timerTx)("OnClickLeague", &UITournament::OnClickLeague);
  }

 private:
  Routine FollowTheTime() {
    for (;; FillList()) {
      tournament->FollowTime();
      const float left = tournament->TimeToFinishSeconds();
      if (left < 1) break;
      _timerTx->SetText(EventTimeText(left));
      tournament->GetTournamentData();
      co_await Seconds(1);
    }
    _timerTx->SetTagText("FINISHED");
  }

  void OnClickLeague() {
    if (!IsOpen()) return;
    LazySLV<IStarTournamentConfig> config;
    LeagueHelpOpening league{
        .nameKey = std::string(EnumName(socialState.currentLeague)),
        .trophy = StarTournamentAssets::Load()->GetTrophySprite(socialState.currentLeague),
        .leadsUp = config->GetRankToNextLeague() > 0,
        .leadsDown = config->GetRankToPreviousLeague() > 0,
    };
    for (std::size_t i = 0; i < std::min(league.coins.size(), m_leaderboard.size()); i++)
      league.coins[i] = m_leaderboard[i].reward;
    ClickSound();
    PopupManager::Instance()->Open(PopupName::UILeagueHelp, league);
    Close();
  }

  Ref<FxLanguage> _timerTx;
  RoutineHandle timer;
};
const Register<UITournament> type;

}  // namespace
