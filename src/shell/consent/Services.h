// The player's consents, kept on the device and at the backend.
#pragma once

class ContainerBuilder;

void RegisterConsentServices(ContainerBuilder& builder);
