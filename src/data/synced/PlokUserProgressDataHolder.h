// Holds the player's progress: place on the map, results of the levels, events, goods. Its constructor names
// their keys and files. The game reads and saves them through data/PlokPlayerProgress.h.
#pragma once

#include "data/synced/ClientServerActiveDataHolder.h"

class PlokUserProgressDataHolder final : public ClientServerActiveDataHolder {
 public:
  PlokUserProgressDataHolder();

 protected:
  std::string GettingDataUrlPath() const override { return "/plok-user-service/public/progress?keyNames="; }
  std::string SendingDataUrlPath() const override { return "/plok-user-service/public/progress"; }
  std::string GetFriendDataUrlPath() const override { return "/plok-user-service/public/progress/facebook"; }
  void OnAccepted(IMemberInfoDecorator& member) override;
};
