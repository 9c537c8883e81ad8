// The permission to recognise the player for ads.
#pragma once

class ContainerBuilder;

void RegisterTrackingServices(ContainerBuilder& builder);
