#include "social/PlayerName.h"

#include "backend/ILoginService.h"
#include "data/GameState.h"
#include "framework/PerGame.h"
#include "framework/ServiceLocator.h"

static std::string namedUser;  // whose name the game holds; empty before the first login
static const PerGame renewed(namedUser);

void PlayerName::FollowLogins(const Tracked& owner) {
  LazySLV<ILoginService>()->OnLogin.OnEvent.Add(owner, [](ILoginService& login) {
    const std::string before = std::exchange(namedUser, login.UserId());
    if (!before.empty() && before != namedUser) mainState.userName.clear();
    Fetch();
  });
}

void PlayerName::Fetch(Callback<> whenNone) {
  LazySLV<ILoginService> login;
  if (!mainState.userName.empty() || !login->IsAuthenticated()) return;
  login->GetUserName()->Then(Always, [whenNone](const std::string& name) {
    if (mainState.userName.empty()) mainState.userName = name;  // else the player has chosen one meanwhile
    if (mainState.userName.empty()) whenNone();
  });
}
