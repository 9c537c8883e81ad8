// The player's social account: the network's kit, the service over it, and the manager of friends.
#pragma once

class ContainerBuilder;

void RegisterFacebookServices(ContainerBuilder& builder);
