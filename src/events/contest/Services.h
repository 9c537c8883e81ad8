// The client of the backend's contests.
#pragma once

class ContainerBuilder;

void RegisterContestServices(ContainerBuilder& builder);
