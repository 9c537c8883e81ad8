// The race against other players.
#pragma once

class ContainerBuilder;

void RegisterDashServices(ContainerBuilder& builder);
