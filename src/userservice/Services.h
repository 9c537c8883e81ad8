// The user-service library: accounts at the backend, their credentials and the session. Begin with
// UserServiceFacade. Beside RegisterBackendAccess it needs an IZkvEnvironment, an IDtoFormatter and an
// IAppTracking.
#pragma once

#include "userservice/login/LoginTracking.h"
#include "userservice/login/Strategies.h"

class ContainerBuilder;

struct UserServiceModules {
  ClientPlatform platform = ClientPlatform::Android;
  std::vector<LoginKind> logins;  // one that is named twice stops the container's build
  ClientInfo client;
  InstallationTrackingObserver observer;
};

void RegisterUserService(ContainerBuilder& builder, UserServiceModules modules);
