// The data services of the composition root: settings, progress, and the check of goods numbers.
#pragma once

class ContainerBuilder;

void RegisterDataServices(ContainerBuilder& builder);
