// The match streak: matches move after move fill a bar, and a full bar brings a bonus. This decides which bonus is played
// for and grants it; the bar (StreakBar.h) counts and shows. Each attempt at a level has its own.
#pragma once

#include <memory>
#include <vector>

#include "board/BoardTypes.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"

class IMatchStreakConfig;
class LoadStreakBonus;
struct MatchMadeMessage;
struct TopPannelTransitionMessage;

class IMatchStreakController {
 public:
  virtual ~IMatchStreakController() = default;
  virtual void Init() = 0;  // a level begins
  virtual void HideStreakBar() = 0;
  virtual void ShowStreakBar() = 0;  // where the level has one
  virtual Ref<::LoadStreakBonus> LoadStreakBonus() = 0;  // the bar in the scene
};

class MatchStreakController final : public IMatchStreakController, public Tracked {
 public:
  explicit MatchStreakController(std::shared_ptr<IMatchStreakConfig> config);

  void Init() override;
  void HideStreakBar() override { ShowStreakBar(false); }
  void ShowStreakBar() override { ShowStreakBar(true); }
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
