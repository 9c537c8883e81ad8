#include "game/AbsentServices.h"

#include "backend/ISignInWithApple.h"
#include "economy/IAdsManager.h"
#include "economy/IPrivacyMetadata.h"
#include "framework/ServiceLocator.h"
#include "shell/UIOverlay.h"

namespace {

// An answer to a button whose service is missing.
void NotHere() { UIOverlay::ShowFloatingText("TRY_LATER"); }

struct NoPrivacyMetadata final : IPrivacyMetadata {
  void SetMetadata(const std::string&, const std::string&, const std::string&) override {}
};
struct NoAppleAccount final : ISignInWithApple {
  void Login() override { NotHere(); }
  ::LoginState LoginState() const override { return ::LoginState::None; }
  std::string UserTokenString() const override { return {}; }
};

}  // namespace

void RegisterAbsentServices(ContainerBuilder& builder) {
  builder.StandIn<NoAds>().As<IAdsManager>();
  builder.StandIn<NoPrivacyMetadata>().As<IPrivacyMetadata>();
  builder.StandIn<NoAppleAccount>().As<ISignInWithApple>();
}
