// The race against other players. It begins with DashEventManager, which owns what else stands here;
// client/ speaks to the server for it, and screens/ holds the map's button and the windows.
#pragma once

class ContainerBuilder;

void RegisterDashServices(ContainerBuilder& builder);
