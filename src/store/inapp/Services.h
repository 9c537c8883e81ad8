// The operators' messages, and the offers made of them.
#pragma once

class ContainerBuilder;

void RegisterInAppServices(ContainerBuilder& builder);
