#include "board/streak/MatchStreakController.h"

#include <algorithm>
#include <charconv>

#include "analytics/DeltaDNAManager.h"
#include "board/GameControl.h"
#include "board/streak/MatchStreakConfig.h"
#include "board/streak/StreakBar.h"
#include "data/PlayerPrefsManager.h"
#include "data/Wallet.h"
#include "data/state/ProgressState.h"
#include "messages/Level.h"
#include "messages/Map.h"
#include "messages/Streak.h"

static constexpr std::string_view DefaultBonusSequence =
    "6,2,1,3,7,5,2,1,6,5,4,5,3,6,1,5,7,5,6,1,4,2,7,5,2,7,2,5,4,1,7,1,5,4,1,2,6,7,3,1,4,6,4,5,3,2,5,2,3,1,"
    "7,6,7,3,2,6,5,2,3,6,5,7,1,4,6,5,1,2,6,4,5,2,3,5,3,2,5,2,5,4,1,3,6,3,5,4,5,7,2,1,5,3,5,3,6,1,4,5,2,2";

// The bonus ids of a text with commas; whatever else stands there is left out.
static std::vector<int> BonusIds(std::string_view list) {
  std::vector<int> ids;
  while (!list.empty()) {
    auto word = list.substr(0, list.find(','));
    list.remove_prefix(std::min(list.size(), word.size() + 1));
    while (word.starts_with(' ')) word.remove_prefix(1);
    int id = 0;
    std::from_chars(word.data(), word.data() + word.size(), id);
    if (id >= int(MatchStreakBonusTypes::wildBrick) && id <= int(MatchStreakBonusTypes::coins))
      ids.push_back(id);
  }
  return ids;
}

MatchStreakController::MatchStreakController(std::shared_ptr<IMatchStreakConfig> config)
    : _matchStreakConfig(std::move(config)) {
  using T = MatchStreakController;
  auto& hub = *_inGameMessageBus;
  hub.Subscribe<MatchMadeMessage>(*this, &T::MoveResult);
  hub.Subscribe<StreakCompletedMessage>(*this, &T::OnStreakCompleted);
  hub.Subscribe<TopPannelTransitionMessage>(*this, &T::ToggleStreakBar);
  hub.Subscribe<MapSceneOpeningMessage>(*this, &T::OnLevelEnded);
  hub.Subscribe<LevelQuitMessage>(*this, &T::OnLevelEnded);
}

void MatchStreakController::Init() {
  _isShown = ShouldShowStreakBar();
  if (!_isShown) return _inGameMessageBus->UnsubscribeAll(*this);
  _sequenceIndex = PlayerPrefsManager::state.streakBonusIndex;
  SetMatchStreakBonus();
}

bool MatchStreakController::ShouldShowStreakBar() {
  int level = progressState.worldLevelNum;
  if (level < _matchStreakConfig->MatchStreakTutorialLevel() || GameControl::Instance->isLevelBonus)
    return false;
  _bonusSequence = BonusIds(_matchStreakConfig->BonusSequence());
  if (_bonusSequence.empty()) _bonusSequence = BonusIds(DefaultBonusSequence);
  _bonusIds = BonusIds(_matchStreakConfig->GetLevelBonuses(level));
  if (std::ranges::none_of(_bonusSequence, [this](int id) { return IsValidBonus(id); })) return false;
  int longest = 0;
  for (int id : _bonusIds) longest = std::max(longest, _matchStreakConfig->GetMatchesNeeded(id));
  _inGameMessageBus->SendMessage(SetMaxStreakLengthMessage(*this, longest));
  return true;
}

bool MatchStreakController::IsValidBonus(int id) const { return std::ranges::count(_bonusIds, id) > 0; }

// The next of the sequence that this level allows. Its place is remembered, so that a bonus that was missed
// here is not offered again on the next level.
void MatchStreakController::SetMatchStreakBonus() {
  const int length = int(_bonusSequence.size());
  _sequenceIndex = std::clamp(_sequenceIndex, 0, length - 1);
  do _sequenceIndex = (_sequenceIndex + 1) % length;
  while (!IsValidBonus(_bonusSequence[std::size_t(_sequenceIndex)]));
  PlayerPrefsManager::SetStreakBonusIndex(_sequenceIndex);
  int id = _bonusSequence[std::size_t(_sequenceIndex)];
  _currentType = MatchStreakBonusTypes(id);
  _inGameMessageBus->SendMessage(
      SetStreakBarMessage(*this, _currentType, _matchStreakConfig->GetMatchesNeeded(id)));
}

// ---- What it hears

void MatchStreakController::MoveResult(const MatchMadeMessage& message) {
  if (message.Match)
    _inGameMessageBus->SendMessage(IncrementStreakMessage(*this, message.MatchesMade));
  else
    _inGameMessageBus->SendMessage(ResetStreakMessage(*this));
}

void MatchStreakController::OnStreakCompleted() {
  RewardUser();
  SetMatchStreakBonus();
}

// The wild brick and the blasters have been put on the next bricks by the bar's animation.
void MatchStreakController::RewardUser() {
  Bundle reward;
  if (_currentType == MatchStreakBonusTypes::lives) reward = Wallet::Grant(Sku::SingleLife, 1);
  if (_currentType == MatchStreakBonusTypes::undo) reward = Wallet::Grant(Sku::UndoBoosts, 1);
  if (_currentType == MatchStreakBonusTypes::coins)
    reward = Wallet::Grant(Sku::Coins, _matchStreakConfig->CoinsRewardAmount());
  GameControl::Instance->SetMatchStreakEventData(_currentType);
  DeltaDNAManager::EventTransactionReward("MATCH_STREAK", reward);
}

void MatchStreakController::ToggleStreakBar(const TopPannelTransitionMessage& message) {
  ShowStreakBar(message.Show);
}

void MatchStreakController::OnLevelEnded() {
  ShowStreakBar(false);
  _isShown = false;
  _inGameMessageBus->UnsubscribeAll(*this);
}

// ---- The bar

void MatchStreakController::ShowStreakBar(bool value) {
  if (_isShown) _inGameMessageBus->SendMessage(ShowStreakBarMessage(*this, value));
}

int MatchStreakController::Streak() {
  auto bar = LoadStreakBonus();
  return bar ? bar->ConsecutiveStreaks() : 0;
}

void MatchStreakController::SetStreak(int count) {
  if (auto bar = LoadStreakBonus()) bar->SetCurrentStreak(count);
}

Ref<LoadStreakBonus> MatchStreakController::LoadStreakBonus() {
  if (!_loadStreakBonus) _loadStreakBonus = FindLoaded<::LoadStreakBonus>(true);
  return _loadStreakBonus;
}
