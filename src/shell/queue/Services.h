// The queue of the windows that wait to be shown on the map.
#pragma once

class ContainerBuilder;

void RegisterQueueServices(ContainerBuilder& builder);
