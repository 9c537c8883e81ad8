#include "board/streak/StreakBarAnimations.h"

#include "board/GameControl.h"
#include "board/IGameBoosters.h"
#include "board/streak/MatchStreakConfig.h"
#include "fx/CoinFlights.h"
#include "fx/Prefabs.h"
#include "fx/Sounds.h"
#include "messages/Streak.h"
#include "shell/MainManager.h"

static const Register<StreakBarAnimations> type;

void StreakBarAnimations::Bind(Fields& f) {
  f("BonusIcon", BonusIcon)("MapCoin", MapCoin)("coinsText", coinsText);
}

void StreakBarAnimations::OnEnable() {
  if (_inGameMessageBus)
    _inGameMessageBus->Subscribe<PlayStreakBarAnimationMessage>(*this, &StreakBarAnimations::PlayAnim);
  GameControl::OnGiveCoins.Add(*this, &StreakBarAnimations::OnGiveCoins);
}
void StreakBarAnimations::OnDisable() {
  if (_inGameMessageBus) _inGameMessageBus->UnsubscribeAll(*this);
  GameControl::OnGiveCoins.RemoveOwner(*this);
}

void StreakBarAnimations::PlayAnim(const PlayStreakBarAnimationMessage& message) {
  if (Sounds::Instance) Sounds::Instance->Play_Game_Match_Streak_Bonus();
  switch (message.BonusType) {
    case MatchStreakBonusTypes::wildBrick: return _boosterAnims->PlayWildBrick(BonusIcon, false);
    case MatchStreakBonusTypes::columnBlaster:
      return _boosterAnims->PlayBoosterComet(BonusIcon, BoosterType::COL_BLASTER);
    case MatchStreakBonusTypes::rowBlaster:
      return _boosterAnims->PlayBoosterComet(BonusIcon, BoosterType::ROW_BLASTER);
    case MatchStreakBonusTypes::starBlaster:
      return _boosterAnims->PlayBoosterComet(BonusIcon, BoosterType::STAR_BLASTER);
    case MatchStreakBonusTypes::coins: return FlyingCoins(BonusIcon->WorldPosition(), 0, 0);
    case MatchStreakBonusTypes::lives:
    case MatchStreakBonusTypes::undo: return;
  }
  LogError("STREAK BAR ANIMATION: Play anim for type {} not found", int(message.BonusType));
}

void StreakBarAnimations::FlyingCoins(Vec2 pos, float delay, int coins) {
  if (coins == 0) coins = _matchStreakConfig->CoinsRewardAmount();
  if (coins < 1 || !MainManager::Instance) return;
  auto parent = MainManager::Instance->Owner();  // they outlive the scene
  auto text = Prefabs::CreatePrefabAt(parent, pos, coinsText);
  text->Get<FxMapCoinToCoinsTextAmount>()->Init(fmt::format("+{}", coins), delay + 0.2f, 1.5f);
  text->position.y -= 0.5f;
  float angle = 0;
  for (int left = coins, pack = CoinsPerIcon(coins); left > 0; left -= pack, angle -= 36) {
    auto coin = Prefabs::CreatePrefabAt(parent, pos, MapCoin);
    coin->Get<FxStreakCoinToCoins>()->Init(std::min(left, pack), delay, angle, 0);
    coin->SetBehind(text);
  }
}
