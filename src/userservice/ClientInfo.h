// What the game tells the user service about itself. The composition root fills it; what may change while
// the game runs is a function, asked for each request.
#pragma once

#include <functional>
#include <optional>

#include "framework/Promise.h"

struct DeepLink {
  std::optional<std::string> Url, Type;
};

struct ClientInfo {
  std::string ClientVersion;
  std::function<std::string()> ClientLanguage;
  std::string ContainerType, PlatformType, MarketType;
  DeepLink Link;  // that the game was opened with
  // The device's id at the service that attributes installations. None: there is no such service.
  std::function<IPromise<std::optional<std::string>>()> GetAppsflyerIdAsync;
};
