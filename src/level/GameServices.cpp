#include "level/GameServices.h"

#include "board/BoosterButtonController.h"
#include "board/BoosterHintSystem.h"
#include "board/GameBoosters.h"
#include "board/MatchStreakConfig.h"
#include "board/MatchStreakController.h"
#include "board/WildBrickConfig.h"
#include "framework/CoroutineExecutor.h"
#include "framework/ServiceContainer.h"

void RegisterGameServices(ContainerBuilder& builder) {
  builder.Register<WildBrickConfig>().As<IWildBrickConfig>().SingleInstance();
  builder.Register<HintSystemConfig>().As<IHintSystemConfig>().SingleInstance();
  builder.Register<MatchStreakConfig>().As<IMatchStreakConfig>().SingleInstance();
  // Each user has its own.
  builder.Register<GameBoosters>().As<IGameBoosters>();
  builder.Register<BoosterAnimations>().As<IBoosterAnimations>();
  builder.Register<BoosterButtonController>().As<IBoosterButtonController>();
  builder.Register<BoosterHintSystem>().As<IBoosterHintSystem>();
  builder.Register<MatchStreakController>().As<IMatchStreakController>();
}
