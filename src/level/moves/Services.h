// The services of the out-of-moves popups.
#pragma once

class ContainerBuilder;

void RegisterOutOfMovesServices(ContainerBuilder& builder);
