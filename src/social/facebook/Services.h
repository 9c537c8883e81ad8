// The player's social accounts: the network's kit, the service over it, the manager of friends, Apple's
// sign-in.
#pragma once

class ContainerBuilder;

void RegisterFacebookServices(ContainerBuilder& builder);
