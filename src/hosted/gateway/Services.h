// The way to the hosted game backend.
#pragma once

class ContainerBuilder;

void RegisterGatewayServices(ContainerBuilder& builder);
