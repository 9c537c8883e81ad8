// The popup queue.
#pragma once

class ContainerBuilder;

void RegisterShellServices(ContainerBuilder& builder);
