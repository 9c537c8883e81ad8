// Prizes and the popup that shows them.
#pragma once

class ContainerBuilder;

void RegisterRewardServices(ContainerBuilder& builder);
