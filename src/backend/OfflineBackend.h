// Stands in for the backend where there is none: nobody is logged in, no request gets through, and the game
// starts offline with what the device has.
#pragma once

class ContainerBuilder;

void RegisterOfflineBackend(ContainerBuilder& builder);
