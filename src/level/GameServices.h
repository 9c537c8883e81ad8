// The services of the game screen: boosters, hints, match streak. The composition root calls this.
#pragma once

class ContainerBuilder;

void RegisterGameServices(ContainerBuilder& builder);
