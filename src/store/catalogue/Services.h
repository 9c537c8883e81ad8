// The catalogue, what fetches it, and the billing of a desktop.
#pragma once

class ContainerBuilder;

void RegisterCatalogueServices(ContainerBuilder& builder);
