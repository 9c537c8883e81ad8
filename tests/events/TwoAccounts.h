// A social login beside the device's account, for a change of player in the middle of an event.
#pragma once

#include "FacebookTwin.h"
#include "framework/ServiceLocator.h"
#include "play/OnlineGame.h"

class TwoAccounts {
 public:
  // For OnlineGame::Setup::twins.
  void Install(ContainerBuilder& builder) {
    facebook = std::make_shared<FacebookTwin>();
    builder.RegisterInstance(facebook).As<IFacebookService>().Replacing();
  }
  void ToSocial(OnlineGame& game) {
    facebook->account = AccessToken{SocialToken(game.backend.Stranger(), 101), "101"};
    facebook->Login();
    game.play.Play(4);
  }
  void ToDevice(OnlineGame& game) {
    facebook->Logout();
    game.play.Play(4);
  }

 private:
  std::shared_ptr<FacebookTwin> facebook;
};
