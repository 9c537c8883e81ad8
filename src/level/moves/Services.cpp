#include "level/moves/Services.h"

#include "framework/ServiceContainer.h"
#include "level/moves/EndOfLevelWildBrickController.h"

void RegisterOutOfMovesServices(ContainerBuilder& builder) {
  builder.Register<EndOfLevelWildBrickController>().As<IEndOfLevelWildBrickController>().SingleInstance();
}
