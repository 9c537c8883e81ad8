// Decides which bonus the match streak is played for, and grants it. The bar (StreakBar.h) counts and shows;
// the two talk through the messages of messages/Streak.h. Each attempt at a level has its own.
#pragma once

#include <memory>
#include <vector>

#include "board/IMatchStreakController.h"
#include "data/BoardTypes.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"

class IMatchStreakConfig;
struct MatchMadeMessage;
struct TopPannelTransitionMessage;

class MatchStreakController final : public IMatchStreakController, public Tracked {
 public:
  explicit MatchStreakController(std::shared_ptr<IMatchStreakConfig> config);

  void Init() override;
  void HideStreakBar() override { ShowStreakBar(false); }
  void ShowStreakBar() override { ShowStreakBar(true); }
  int Streak() override;
  void SetStreak(int count) override;
  Ref<::LoadStreakBonus> LoadStreakBonus() override;

 private:
  bool ShouldShowStreakBar();
  void SetMatchStreakBonus();
  bool IsValidBonus(int id) const;
  void RewardUser();
  void MoveResult(const MatchMadeMessage& message);
  void OnStreakCompleted();
  void ToggleStreakBar(const TopPannelTransitionMessage& message);
  void OnLevelEnded();
  void ShowStreakBar(bool value);

  std::shared_ptr<IMatchStreakConfig> _matchStreakConfig;
  LazySLV<IMessageHub> _inGameMessageBus{"Game"};
  int _sequenceIndex = 0;  // of the bonus now offered
  std::vector<int> _bonusIds, _bonusSequence;
  bool _isShown = false;  // this level has a streak, and it runs
  MatchStreakBonusTypes _currentType{};
  Ref<::LoadStreakBonus> _loadStreakBonus;
};
