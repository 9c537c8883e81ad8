// The holders of settings and progress, the numbers of the energy system, and the check of goods numbers.
#pragma once

class ContainerBuilder;

void RegisterDataServices(ContainerBuilder& builder);
