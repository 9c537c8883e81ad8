#include "economy/rewards/Services.h"

#include "economy/rewards/RewardController.h"
#include "framework/ServiceContainer.h"

void RegisterRewardServices(ContainerBuilder& builder) {
  builder.Register<RewardController>().As<IRewardController>().SingleInstance();
  builder.Register<RewardItems>().As<IRewardItems>();
}
