// The social network's kit on a desktop: it speaks to the small network of the game's server
// (server/maker/Social.h), and its login is a choice among that network's people. An answer meant for a
// former account is an error.
#pragma once

#include "engine/Routine.h"
#include "framework/ServiceLocator.h"
#include "platform/SocialKit.h"

class ICoroutineExecutor;

class HttpSocialKit final : public ISocialKit, public Tracked {
 public:
  void Init(const FacebookInititalizationInfo& info, Callback<bool> onHide, Callback<> onComplete) override;
  bool IsInitialized() const override { return initialized; }
  void ActivateApp() override {}  // this network counts no visits

  void LogInWithReadPermissions(const std::vector<std::string>& permissions, Answer answer) override;
  void LogOut() override { SetToken({}); }
  std::optional<AccessToken> CurrentToken() const override { return token; }

  void Api(const std::string& path, GraphMethod method, Answer answer) override;
  void SendAppRequest(const AppRequest& request, Answer answer) override;

  bool storesToken = true;  // for the next run

 private:
  struct Question {
    std::string method, route, body;
    Answer answer;
  };

  void Send(std::string method, std::string route, std::string body, Answer answer);
  Routine Exchange(Question question);
  void Choose(const SocialResult& people, Answer answer);
  void LogInAs(const std::string& id, Answer answer);
  void SetToken(std::optional<AccessToken> given);

  LazySLV<ICoroutineExecutor> _executor;
  Callback<bool> onHide;
  std::optional<AccessToken> token;
  bool initialized = false;
};
