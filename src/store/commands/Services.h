// The commands that the server has for a player.
#pragma once

class ContainerBuilder;

void RegisterCommandServices(ContainerBuilder& builder);
