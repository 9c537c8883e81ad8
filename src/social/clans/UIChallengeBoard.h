// Base of the pages that show a challenge's board. A clan's challenge whose end the player has not yet seen
// comes before the one that runs now: it is fetched by its id.
#pragma once

#include "social/UILeaderboard.h"
#include "social/clans/ClanScreens.h"

class UIChallengeBoard : public UILeaderboard {
 public:
  const std::shared_ptr<ChallengeData>& Challenge() const { return m_challenge; }
  bool Remembers() const { return m_challenge && !m_challenge->id.empty(); }
  // Writes the time left, or "FINISHED", and tells which. A challenge that can't be seen has not finished.
  bool ShowTimeLeft(const Ref<FxLanguage>& label) const;
  static bool IsOver(const ChallengeData& challenge) {
    return challenge.IsVisible() && challenge.HasFinished();
  }
  // The claim of a clan's challenge: the backend forgets that its end is still to be seen.
  using Consume = void (GameSparksManager::*)(GameSparksManager::Done);
  void Claim(UIPopupWindow& page, const std::string& pending, Consume consume);
  void StopWaiting() { spinner.Hide(); }

  void Bind(Fields& f) override;

 protected:
  virtual void SetChallengeData(std::shared_ptr<ChallengeData> challenge);  // none: the empty face
  template <class Record>
  void Find(ChallengeType kind, const std::string& pendingId, Consume consume);

  std::shared_ptr<ChallengeData> m_challenge;

 private:
  void EndFetch(bool success);

  Ref<SceneObject> emptyNote;  // there while the board has no rows
  ClanScreens::Spinner spinner;
  bool isPast = false, isFetching = false;
};
