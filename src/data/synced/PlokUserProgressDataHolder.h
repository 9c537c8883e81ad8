// Holds the player's progress: place on the map, results of the levels, events, goods.
#pragma once

#include "data/synced/ClientServerActiveDataHolder.h"

class PlokUserProgressDataHolder final : public ClientServerActiveDataHolder {
 public:
  PlokUserProgressDataHolder();

 protected:
  std::string GettingDataUrlPath() const override { return "/plok-user-service/public/progress?keyNames="; }
  std::string SendingDataUrlPath() const override { return "/plok-user-service/public/progress"; }
  std::string GetFriendDataUrlPath() const override { return "/plok-user-service/public/progress/facebook"; }
};
