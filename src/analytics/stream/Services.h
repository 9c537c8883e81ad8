// The game's event stream, which starts as soon as the services are built.
#pragma once

class ContainerBuilder;

void RegisterEventStreamServices(ContainerBuilder& builder);
