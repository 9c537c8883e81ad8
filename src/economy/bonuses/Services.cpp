#include "economy/bonuses/Services.h"

#include "backend/IZkvEnvironment.h"
#include "economy/bonuses/BonusManager.h"

void RegisterBonusServices(ContainerBuilder& builder) {
  builder
      .RegisterFactory([](Container& c) {
        return std::make_shared<BonusApiService>(c.Resolve<IZkvEnvironment>()->BaseUrl(),
                                                 c.Resolve<IAuthorizedHttpService>(),
                                                 c.Resolve<IDtoFormatter>());
      })
      .As<IBonusApiService>();
  builder.Register<BonusManager>().As<IBonusManager>().SingleInstance();
}
