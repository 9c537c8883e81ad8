#include "board/boosters/Services.h"

#include "board/boosters/BoosterButtonController.h"
#include "board/boosters/BoosterHintSystem.h"
#include "board/boosters/GameBoosters.h"
#include "board/boosters/WildBrickConfig.h"
#include "framework/CoroutineExecutor.h"
#include "framework/ServiceContainer.h"

void RegisterBoosterServices(ContainerBuilder& builder) {
  builder.Register<WildBrickConfig>().As<IWildBrickConfig>().SingleInstance();
  builder.Register<HintSystemConfig>().As<IHintSystemConfig>().SingleInstance();
  // Each user has its own.
  builder.Register<GameBoosters>().As<IGameBoosters>();
  builder.Register<BoosterAnimations>().As<IBoosterAnimations>();
  builder.Register<BoosterButtonController>().As<IBoosterButtonController>();
  builder.Register<BoosterHintSystem>().As<IBoosterHintSystem>();
}
