// Points at a booster when the player seems stuck: after some moves in a row without a match, and after a
// while without any move. Each attempt at a level has its own.
#pragma once

#include <vector>

#include "board/IBoosterHintSystem.h"
#include "data/BoardTypes.h"
#include "engine/Routine.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"

class ICoroutineExecutor;
struct MatchMadeMessage;

// The timings, as configured at the moment of asking.
class IHintSystemConfig {
 public:
  virtual ~IHintSystemConfig() = default;
  virtual int BoosterMinimumMatches() = 0;   // moves in a row without a match
  virtual float BoosterIdleTime() = 0;       // seconds without a move
  virtual float StandardHintIdleTime() = 0;  // seconds until the marks of the match helper glow
};
class HintSystemConfig final : public IHintSystemConfig {
 public:
  int BoosterMinimumMatches() override;
  float BoosterIdleTime() override;
  float StandardHintIdleTime() override;
};

class BoosterHintSystem final : public IBoosterHintSystem, public Tracked {
 public:
  BoosterHintSystem(std::shared_ptr<IHintSystemConfig> config, std::shared_ptr<ICoroutineExecutor> executor);
  ~BoosterHintSystem() override;
  void Init() override;

 private:
  void OnMatchMade(const MatchMadeMessage& message);
  void End();
  void StartIdle();
  void StopIdle();
  static Routine Idle(float seconds, Ref<BoosterHintSystem> self);
  void ShowHint();
  BoosterType Choose();

  std::shared_ptr<IHintSystemConfig> _hintSystemConfig;
  std::shared_ptr<ICoroutineExecutor> _coroutineExecutor;
  LazySLV<IMessageHub> _gameMessageHub{"Game"};
  int _matchNotMadeCount = 0;
  std::vector<BoosterType> _availableBoosterTypes;  // unlocked ones
  bool _shownFirstHint = false;
  RoutineHandle _idleHintCoroutine;
};
