// The player's consents, kept on the device and at the backend, and the place that decides which are due.
#pragma once

class ContainerBuilder;

void RegisterConsentServices(ContainerBuilder& builder);
