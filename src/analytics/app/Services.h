// The services behind the app events.
#pragma once

class ContainerBuilder;

void RegisterAppEventServices(ContainerBuilder& builder);
