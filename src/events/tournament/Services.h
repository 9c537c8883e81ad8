// The star tournament with its seven leagues.
#pragma once

class ContainerBuilder;

void RegisterTournamentServices(ContainerBuilder& builder);
