// The booster store's controller.
#pragma once

class ContainerBuilder;

void RegisterBoosterStoreServices(ContainerBuilder& builder);
