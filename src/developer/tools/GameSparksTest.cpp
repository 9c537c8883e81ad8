// Buttons that take the player through a tournament by hand, and a label that says where it stands. It fills
// the developers' window of the same name.
#include "developer/tools/TypedNumber.h"
#include "engine/Text.h"
#include "engine/Time.h"
#include "hosted/GameSparksManager.h"
#include "shell/PopupManager.h"

namespace {

using enum ChallengeState;

Ref<GameSparksManager> Gateway() { return GameSparksManager::Instance(); }

class GameSparksTest final : public Component {
 public:
  void OnUpdate() override {
    if (!Gateway() || Time::Real() <= m_nextUpdate) return;
    Refresh(*Gateway()->Tournament());
    m_nextUpdate = Time::Real() + 1;
  }

  void Bind(Fields& f) override {
    using T = GameSparksTest;
    f("m_inputField", m_inputField)("m_timeLeft", m_timeLeft);
    f("OnTestButton", &T::OnTestButton)("OnTestButton2", &T::OnTestButton2);
    f("OnTestButton3", &T::OnTestButton3)("OnJoinButton", &T::OnJoinButton);
    f("OnFinishButton", &T::OnFinishButton)("OnPostButton", &T::OnPostButton);
  }

 private:
  void Refresh(const TournamentData& tournament) {
    const bool matching = tournament.state == ISSUED || tournament.state == WAITING;
    if (matching) {
      m_timeLeft->text =
          fmt::format("Matching: {}/{} Min.{}\n\nTime Left:\n\n{}", tournament.realPlayerCount,
                      tournament.maxPlayers, tournament.minPlayers, tournament.MatchmakingTimeLeftStr());
      Gateway()->CheckTournamentState();
    } else if (tournament.state == COMPLETE) {
      m_timeLeft->text = fmt::format("Final Rank: {}\n\nFinished!", tournament.rank);
    } else if (tournament.state == RUNNING) {
      m_timeLeft->text =
          fmt::format("Rank: {}\n\nTime Left:\n\n{}", tournament.rank, tournament.TimeLeftStr());
    }
    m_timeLeft->Owner()->SetActive(matching || tournament.IsVisible());
  }

  void OnTestButton() {
    if (Gateway()) Gateway()->FakePlayerRules().DebugCheckNameList();
  }
  // The clan's tournament is a page of the own clan's window.
  void OnTestButton2() {
    const auto clan = PopupManager::Instance()->GetPopup(PopupName::UIMyClan);
    PopupManager::Instance()->Open(PopupName::UIMyClan);
    if (clan->IsOpen()) clan->Owner()->Find("TournamentTab")->Get<Toggle>()->Click();
  }
  void OnTestButton3() {
    if (Gateway()) Gateway()->RTSendMyTurnOnly(GameSparksManager::Bytes{0, 1, 2, 3, 4});
  }
  void OnJoinButton() {
    if (Gateway()) Gateway()->JoinTournament();
  }
  void OnFinishButton() {
    if (Gateway()) Gateway()->FinishTournament();
  }
  void OnPostButton() {
    const auto points = TypedNumber(*m_inputField);
    if (Gateway() && points) Gateway()->PostToAllChallenges(*points);
  }

  Ref<InputField> m_inputField;
  Ref<Text> m_timeLeft;
  double m_nextUpdate = 0;  // real time
};
const Register<GameSparksTest> type;

}  // namespace
