// The data services of the composition root: settings and progress.
#pragma once

class ContainerBuilder;

void RegisterDataServices(ContainerBuilder& builder);
