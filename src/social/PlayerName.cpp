#include "social/PlayerName.h"

#include "backend/ILoginService.h"
#include "data/state/SocialState.h"
#include "framework/PerGame.h"
#include "framework/ServiceLocator.h"

static std::string namedUser;    // whose name the game holds; empty before the first login
static Callback<> asksWhenNone;  // until an answer has come, which may take a login
static const PerGame renewed(namedUser), renewedToo(asksWhenNone);

void PlayerName::FollowLogins(const Tracked& owner) {
  LazySLV<ILoginService>()->OnLogin.OnEvent.Add(owner, [](ILoginService& login) {
    const std::string before = std::exchange(namedUser, login.UserId());
    if (!before.empty() && before != namedUser) socialState.userName.clear();
    Fetch();
  });
}

void PlayerName::Fetch(Callback<> whenNone) {
  LazySLV<ILoginService> login;
  if (!socialState.userName.empty()) return;
  if (whenNone) asksWhenNone = std::move(whenNone);
  if (!login->IsAuthenticated()) return;
  login->GetUserName()->Then(Always, [](const std::string& name) {
    if (socialState.userName.empty())
      socialState.userName = name;  // else the player has chosen one meanwhile
    if (const auto ask = std::exchange(asksWhenNone, {}); socialState.userName.empty()) ask();
  });
}
