#include "analytics/stream/Services.h"

#include "analytics/stream/EventStreamService.h"
#include "analytics/stream/GameStream.h"
#include "backend/IDtoFormatter.h"
#include "backend/IZkvEnvironment.h"
#include "framework/ServiceContainer.h"

void RegisterEventStreamServices(ContainerBuilder& builder) {
  builder.Register<GameStream>().SingleInstance().AutoActivate();
  builder.RegisterFactory([](Container& c) { return c.Resolve<GameStream>()->Facade(); }).SingleInstance();
  builder.Register<EventStreamService>().As<IEventStreamService>().SingleInstance();
}
