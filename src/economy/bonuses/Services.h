// Bonuses from the backend.
#pragma once

class ContainerBuilder;

void RegisterBonusServices(ContainerBuilder& builder);
