// The services of the boosters in a level: spending them, their buttons, their hints.
#pragma once

class ContainerBuilder;

void RegisterBoosterServices(ContainerBuilder& builder);
