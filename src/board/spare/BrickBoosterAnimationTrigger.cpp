#include "board/spare/BrickBoosterAnimationTrigger.h"

#include "board/GameControl.h"

static const Register<BrickBoosterAnimationTrigger> registered;

void BrickBoosterAnimationTrigger::Bind(Fields& f) {
  using T = BrickBoosterAnimationTrigger;
  f("startingPoint", startingPoint)("TriggerAnimation", &T::TriggerAnimation);
  f("CreateBooster", &T::CreateBooster);
}

void BrickBoosterAnimationTrigger::TriggerAnimation(MatchStreakBonusTypes type) {
  switch (type) {
    case MatchStreakBonusTypes::wildBrick: return CreateBooster(BoosterType::WILD_BRICK);
    case MatchStreakBonusTypes::columnBlaster: return CreateBooster(BoosterType::COL_BLASTER);
    case MatchStreakBonusTypes::rowBlaster: return CreateBooster(BoosterType::ROW_BLASTER);
    case MatchStreakBonusTypes::starBlaster: return CreateBooster(BoosterType::STAR_BLASTER);
    default: break;
  }
}

void BrickBoosterAnimationTrigger::CreateBooster(BoosterType type) {
  GameControl::Instance->PlayBoosterComet(type, (startingPoint ? startingPoint : Owner())->WorldPosition(),
                                          BoosterSpawnType::WILD_BAR);
}
