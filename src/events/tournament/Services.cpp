#include "events/tournament/Services.h"

#include "events/tournament/StarTournamentConfig.h"
#include "events/tournament/StarTournamentManager.h"

void RegisterTournamentServices(ContainerBuilder& builder) {
  builder.Register<StarTournamentConfig>().As<IStarTournamentConfig>().SingleInstance();
  builder.Register<StarTournamentManager>().As<IStarTournamentManager>().SingleInstance();
}
