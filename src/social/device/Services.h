// What the device does for the game: achievements, reminders, sharing and pushed messages.
#pragma once

class ContainerBuilder;

void RegisterDeviceServices(ContainerBuilder& builder);
