// Stand in for subsystems that are not part of this build: they do nothing, and whoever waits for their answer gets one.
// A subsystem that registers itself later takes its place.
#pragma once

class ContainerBuilder;

void RegisterAbsentServices(ContainerBuilder& builder);
