// The moments at which the operators' messages are shown. Each text travels to the server as it stands.
#pragma once

struct PlokInAppMessageType {
  static constexpr const char* Login = "login";
  static constexpr const char* map = "map";
  static constexpr const char* finishLevel = "finishLevel";
  static constexpr const char* closeShop = "closeShop";
  static constexpr const char* egpOutOfCoins = "egpOutOfCoins";  // coins don't reach
  static constexpr const char* egpClose = "epgClose";            // the player gives a level up
  static constexpr const char* mapIcon = "mapIcon";
};
