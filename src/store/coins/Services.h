// The purchase step and the free gift.
#pragma once

class ContainerBuilder;

void RegisterCoinStoreServices(ContainerBuilder& builder);
