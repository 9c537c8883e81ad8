// The services of effects: pools, tables of pictures, fonts of the languages.
#pragma once

class ContainerBuilder;

void RegisterFxServices(ContainerBuilder& builder);
