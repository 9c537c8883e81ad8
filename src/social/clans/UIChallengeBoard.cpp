#include "social/clans/UIChallengeBoard.h"

#include "social/clans/UITabbedWindow.h"

using namespace ClanScreens;

void UIChallengeBoard::Bind(Fields& f) {
  UILeaderboard::Bind(f);
  f("emptyNote", emptyNote);
}

void UIChallengeBoard::SetChallengeData(std::shared_ptr<ChallengeData> challenge) {
  m_challenge = std::move(challenge);
  if (const auto gateway = Gateway()) m_displayName = gateway->DisplayName();
  SetLeaderboardData(m_challenge ? m_challenge->leaderboard : LeaderboardRows(), true);
  emptyNote->SetActive(m_leaderboard.empty());
}

bool UIChallengeBoard::ShowTimeLeft(const Ref<FxLanguage>& label) const {
  // A past one that can't be seen must have its button too, or it would hide the new ones for good.
  const bool finished = m_challenge && (isPast || IsOver(*m_challenge));
  if (finished)
    label->SetTagText("FINISHED");
  else
    label->SetText(m_challenge && m_challenge->IsVisible() ? m_challenge->TimeLeftStr() : "-");
  return finished;
}

template <class Record>
void UIChallengeBoard::Find(ChallengeType kind, const std::string& pendingId, Consume consume) {
  if (isFetching) return;
  const auto held = Gateway()->GetLocalChallengeData(kind);
  isPast = false;
  if (pendingId.empty() || (held && held->id == pendingId)) return SetChallengeData(held);

  auto onConsumed = [this, held](bool success) {
    EndFetch(success);
    if (success) SetChallengeData(held);
  };
  auto onFetched = [=, this](std::shared_ptr<Record> record, bool noData, bool success) {
    if (noData) return ((*Gateway()).*consume)({*this, onConsumed});
    isPast = success && record;
    EndFetch(isPast);
    if (isPast) SetChallengeData(record);
  };
  SetChallengeData(nullptr);
  emptyNote->SetActive(false);
  isFetching = true;
  spinner.Show();
  Gateway()->GetChallengeById<Record>(pendingId, {*this, onFetched});
}
template void UIChallengeBoard::Find<ClanTaskData>(ChallengeType, const std::string&, Consume);
template void UIChallengeBoard::Find<ClanTournamentData>(ChallengeType, const std::string&, Consume);
template void UIChallengeBoard::Find<LinkedTournamentData>(ChallengeType, const std::string&, Consume);

void UIChallengeBoard::EndFetch(bool success) {
  isFetching = false;
  spinner.Hide();
  if (!success && IsOpen()) UIOverlay::ShowGenericServerError();
}

void UIChallengeBoard::Claim(UIPopupWindow& page, const std::string& pending, Consume consume) {
  ClickSound();
  const auto window = UITabbedWindow::Around(page);
  if (pending.empty()) return window->Close();
  auto onReply = [this, window, page = Ref(page)](bool success) {
    spinner.Hide();
    if (page->IsOpen()) success ? window->Close() : UIOverlay::ShowGenericServerError();
  };
  spinner.Show();
  ((*Gateway()).*consume)({*this, onReply});
}
