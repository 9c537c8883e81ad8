// The player's account at a backend that is there: the road to it, the user-service library as this game sets
// it up, the login and what hangs on it. Without a backend, RegisterOfflineBackend alone serves.
#pragma once

class ContainerBuilder;

void RegisterLoginServices(ContainerBuilder& builder);  // beside an IZkvEnvironment
void StartBackendSession();  // once the container is built and the settings are read
