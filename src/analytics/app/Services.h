// The services behind the app events, and the twins of the outside kits.
#pragma once

class ContainerBuilder;

void RegisterAppEventServices(ContainerBuilder& builder);
