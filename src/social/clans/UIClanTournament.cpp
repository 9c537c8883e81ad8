// The tournament of clans, with two boards on tabs: the clans against each other, and the own clan's members,
// whose points add up to its score there.
#include "engine/Time.h"
#include "social/UISocialRow.h"
#include "social/clans/UIChallengeBoard.h"
#include "social/clans/UITabbedWindow.h"

using namespace ClanScreens;

namespace {

constexpr auto ConsumeReward = &GameSparksManager::ConsumeClanTournamentReward;

struct PendingIds {
  std::string clans, members;
};

// Of the tournament whose end the player has yet to see.
PendingIds Pending() {
  const std::string& both = Gateway()->LastClanTournament();
  const auto cut = both.find('_');
  if (cut == both.npos) return {};
  return {both.substr(0, cut), both.substr(cut + 1)};
}

class UIClanTournamentScroller : public UIChallengeBoard {
 public:
  virtual void GetChallengeData() {
    Find<ClanTournamentData>(ChallengeType::CLAN_TOURNAMENT, Pending().clans, ConsumeReward);
  }
  void OnChallengeChanged() { Remembers() ? SetChallengeData(m_challenge) : GetChallengeData(); }

  void Open(float delay, const PopupArgs& args) override {
    UIChallengeBoard::Open(delay, args);
    SetChallengeData(m_challenge);
  }
};
const Register<UIClanTournamentScroller> clansType;

class UIClanTournamentScroller2 final : public UIClanTournamentScroller {
 public:
  void GetChallengeData() override {
    Find<LinkedTournamentData>(ChallengeType::LINKED, Pending().members, ConsumeReward);
  }

  bool HasPlayer() const {
    const auto linked = std::dynamic_pointer_cast<LinkedTournamentData>(m_challenge);
    return linked && std::ranges::any_of(linked->members, [](auto& id) { return Gateway()->IsPlayer(id); });
  }
};
const Register<UIClanTournamentScroller2> membersType;

class UIClanTournament final : public UITabbedWindow, public IPageWithNews {
 public:
  void Open(float delay, const PopupArgs& args) override {
    UISocialRow::shared.m_hideTeams = false;
    if (AskForNameFirst(*Around(*this))) return;
    const auto gateway = Gateway();
    if (gateway && !IsOpen()) gateway->OnClanTournamentChanged.Add(*this, &UIClanTournament::OnChanged);
    UITabbedWindow::Open(delay, args);
    if (gateway) {
      m_scroller1->GetChallengeData();
      m_scroller2->GetChallengeData();
    }
    RefreshTimer();
  }

  void Close() override {
    if (Gateway()) Gateway()->OnClanTournamentChanged.RemoveOwner(*this);
    m_scroller1->StopWaiting();
    m_scroller2->StopWaiting();
    UITabbedWindow::Close();
  }

  bool HasNews() const override {
    if (!OwnClan() || Pending().clans.empty()) return false;
    const ClanTournamentData& held = *OwnClan()->clanTournament;
    return held.id != Pending().clans || UIChallengeBoard::IsOver(held);
  }

  void OnClaimButton() {
    m_scroller1->Claim(*this, Gateway() ? Gateway()->LastClanTournament() : "", ConsumeReward);
  }

  void OnUpdate() override {
    if (m_isWaitingForData || Time::Real() > m_nextCheck) RefreshTimer();
  }

  void Bind(Fields& f) override {
    UITabbedWindow::Bind(f);
    f("m_scroller1", m_scroller1)("m_scroller2", m_scroller2)("m_timerText", m_timerText);
    f("m_claimText", m_claimText)("m_claim", m_claim)("m_spectatorMode", m_spectatorMode)("hint", hint);
    f("OnClaimButton", &UIClanTournament::OnClaimButton);
  }

 private:
  static constexpr int LastWinningRank = 3;

  // Also the board that isn't shown: the button depends on both.
  void OnChanged() {
    m_scroller1->OnChallengeChanged();
    m_scroller2->OnChallengeChanged();
  }

  void RefreshTimer() {
    m_nextCheck = Time::Real() + 1;
    m_isWaitingForData = !Gateway() || !m_scroller1->Remembers() || !m_scroller2->Remembers();
    const bool finished = m_scroller1->ShowTimeLeft(m_timerText) && !m_isWaitingForData;
    const bool takesPart = !m_isWaitingForData && m_scroller2->HasPlayer();
    const bool watches = !m_isWaitingForData && !takesPart && !finished;
    m_timerText->Owner()->Parent()->SetActive(m_scroller1->Remembers());
    m_claim->SetActive(finished);
    m_spectatorMode->SetActive(watches);
    hint->SetActive(!finished && !watches);
    if (!finished) return;
    const int rank = m_scroller1->Challenge()->rank;
    m_claimText->SetTagText(takesPart && rank >= 1 && rank <= LastWinningRank ? "CLAIM" : "CONTINUE");
  }

  Ref<UIClanTournamentScroller> m_scroller1;
  Ref<UIClanTournamentScroller2> m_scroller2;
  Ref<FxLanguage> m_timerText, m_claimText;
  Ref<SceneObject> m_claim, m_spectatorMode, hint;  // one of them stands under the boards
  bool m_isWaitingForData = true;
  double m_nextCheck = 0;
};
const Register<UIClanTournament> type;

class UIClanTournamentRow final : public UISocialRow {
 public:
  void Show(const LeaderboardRowData& data, bool isResults) override {
    shared.m_hideTeams = false;
    UISocialRow::Show(data, isResults);
    const int reward = GetRewardForRank(int(data.rank));
    m_rewardRoot->SetActive(reward > 0);
    m_rewardText->text = std::to_string(reward);
  }

  static int GetRewardForRank(int rank) {
    return Gateway() ? Gateway()->ServerRules().GetClanTournamentRewards().GetRewardForRank(rank) : 0;
  }

  void Bind(Fields& f) override {
    UISocialRow::Bind(f);
    f("m_rewardText", m_rewardText)("m_rewardRoot", m_rewardRoot);
  }

 private:
  Ref<Text> m_rewardText;
  Ref<SceneObject> m_rewardRoot;
};
const Register<UIClanTournamentRow> rowType;

}  // namespace
