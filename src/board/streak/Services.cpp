#include "board/streak/Services.h"

#include "board/streak/MatchStreakConfig.h"
#include "board/streak/MatchStreakController.h"
#include "framework/ServiceContainer.h"

void RegisterStreakServices(ContainerBuilder& builder) {
  builder.Register<MatchStreakConfig>().As<IMatchStreakConfig>().SingleInstance();
  builder.Register<MatchStreakController>().As<IMatchStreakController>();  // each user has its own
}
