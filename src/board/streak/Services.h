// The services of the match streak.
#pragma once

class ContainerBuilder;

void RegisterStreakServices(ContainerBuilder& builder);
