// The star tournament's button on the map: the league's trophy, the player's rank, the time left, and a mark
// when there is something to claim. A tap opens the board.
#pragma once

#include "events/UITournamentButton.h"

class FxLanguage;
class FxPopInOut;
class FxPump;
class Image;

class TournamentButton final : public UITournamentButton {
 public:
  void Open(bool clickSound) override;

  bool IsOpen() const override { return isOpen; }
  void SetOpen(bool state) override { state ? PopIn(0) : PopOut(0); }
  void PopIn(float delay);
  void PopOut(float delay) override;
  void SetRank(int rank) override;  // below 1: none
  void ProgramRankChange() override { rankTimer = RANK_TIMER; }
  void ResetCurrentRank() { currentRank = NoRank; }
  void SetTimer(std::string_view text) override;
  void SetTimerTag(std::string_view key) override;
  void SetRewardReady(bool active) override { _rewardReadyIcon->SetActive(active); }
  bool GetRewardReadyActive() const override { return _rewardReadyIcon->ActiveSelf(); }

  void OnCreate() override { Instance.Claim(*this); }
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  static constexpr float RANK_TIMER = 1.5f;  // seconds that a star needs to get here
  static constexpr int NoRank = 0;

  void OnClick() { Open(true); }
  void ShowRank();

  Ref<FxPopInOut> m_popInOut;
  Ref<FxPump> pumpFx;
  Ref<Image> m_trophyImage;
  Ref<FxLanguage> m_rankingText, m_timerText;
  Ref<SceneObject> rankOb, _rewardReadyIcon;
  int currentRank = NoRank, rankToShow = NoRank;
  float rankTimer = 0;  // above 0: a change is pending
  bool isOpen = false;
};
