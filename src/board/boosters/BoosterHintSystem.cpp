#include "board/boosters/BoosterHintSystem.h"

#include "data/PlokConfigurations.h"
#include "data/records/HintSystemJson.h"
#include "engine/Random.h"
#include "framework/CoroutineExecutor.h"
#include "messages/Boosters.h"
#include "messages/Level.h"
#include "messages/Map.h"
#include "messages/Streak.h"
#include "shell/MainManager.h"

int HintSystemConfig::BoosterMinimumMatches() {
  return MainManager::configurations().HintSystem()->BoosterMinimumMatches;
}
float HintSystemConfig::BoosterIdleTime() {
  return MainManager::configurations().HintSystem()->BoosterIdleTime;
}
float HintSystemConfig::StandardHintIdleTime() {
  return MainManager::configurations().HintSystem()->StandardHintIdleTime;
}

static constexpr BoosterType Hinted[] = {BoosterType::ROW_BLASTER, BoosterType::COL_BLASTER,
                                         BoosterType::STAR_BLASTER, BoosterType::WILD_BRICK};

BoosterHintSystem::BoosterHintSystem(std::shared_ptr<IHintSystemConfig> config,
                                     std::shared_ptr<ICoroutineExecutor> executor)
    : _hintSystemConfig(std::move(config)), _coroutineExecutor(std::move(executor)) {}

BoosterHintSystem::~BoosterHintSystem() { StopIdle(); }

void BoosterHintSystem::Init() {
  End();
  _gameMessageHub->Subscribe<MatchMadeMessage>(*this, &BoosterHintSystem::OnMatchMade);
  _gameMessageHub->Subscribe<MapSceneOpeningMessage>(*this, &BoosterHintSystem::End);
  _gameMessageHub->Subscribe<LevelQuitMessage>(*this, &BoosterHintSystem::End);
  _availableBoosterTypes.clear();
  for (auto type : Hinted)
    if (MainManager::GetBooster(type) >= 0) _availableBoosterTypes.push_back(type);
}

// The level is over, whichever way: nothing more is heard or shown.
void BoosterHintSystem::End() {
  StopIdle();
  _gameMessageHub->UnsubscribeAll(*this);
}

void BoosterHintSystem::OnMatchMade(const MatchMadeMessage& message) {
  if (_availableBoosterTypes.empty()) return;
  StopIdle();
  _matchNotMadeCount = message.Match ? 0 : _matchNotMadeCount + 1;
  if (_matchNotMadeCount < _hintSystemConfig->BoosterMinimumMatches()) return StartIdle();
  _matchNotMadeCount = 0;
  ShowHint();
}

void BoosterHintSystem::StopIdle() { _idleHintCoroutine.Stop(); }

void BoosterHintSystem::StartIdle() {
  StopIdle();
  _idleHintCoroutine = _coroutineExecutor->Run(Idle(_hintSystemConfig->BoosterIdleTime(), *this));
}

Routine BoosterHintSystem::Idle(float seconds, Ref<BoosterHintSystem> self) {
  co_await Seconds(seconds);
  if (self) self->ShowHint();
}

void BoosterHintSystem::ShowHint() {
  BoosterType type = Choose();
  // Its rainbow form has the same button; the wild brick has none.
  bool blaster = type >= BoosterType::ROW_BLASTER && type <= BoosterType::STAR_BLASTER;
  _gameMessageHub->SendMessage(
      ShowBoosterButtonHintMessage(*this, type, blaster ? BoosterType(int(type) + 3) : BoosterType::NONE));
  StartIdle();
}

// One in stock; else at first the wild brick, which can always be bought, and later any.
BoosterType BoosterHintSystem::Choose() {
  std::vector<BoosterType> inStock;
  for (auto type : _availableBoosterTypes)
    if (MainManager::GetBooster(type) > 0) inStock.push_back(type);
  if (!inStock.empty()) return Chance().Pick(inStock);
  if (!std::exchange(_shownFirstHint, true)) return BoosterType::WILD_BRICK;
  return Chance().Pick(_availableBoosterTypes);
}
