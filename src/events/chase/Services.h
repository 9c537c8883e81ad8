// The chase for three medals along the road.
#pragma once

class ContainerBuilder;

void RegisterChaseServices(ContainerBuilder& builder);
