// The shell's own services: the popup queue, the player's country, tracking permission.
#pragma once

class ContainerBuilder;

void RegisterShellServices(ContainerBuilder& builder);
