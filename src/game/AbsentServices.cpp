#include "game/AbsentServices.h"

#include "backend/ISignInWithApple.h"
#include "economy/IAdsManager.h"
#include "economy/IPrivacyMetadata.h"
#include "framework/MailSender.h"
#include "framework/ServiceLocator.h"
#include "fx/Texts.h"
#include "shell/Addresses.h"
#include "shell/Curtain.h"
#include "shell/MainManager.h"
#include "shell/UIOverlay.h"
#include "social/IFacebookManager.h"
#include "social/IFacebookService.h"
#include "social/INativeShare.h"

namespace {

// An answer to a button whose service is missing.
void NotHere() { UIOverlay::ShowFloatingText("TRY_LATER"); }

// The curtain of the first scene waits for the end of its start.
struct NoFacebook final : IFacebookManager, IFacebookService {
  void Init() override {
    if (Curtain::Instance) Curtain::Instance->FlowToScene(false);
  }
  void LogInWithReadPermissions() override { NotHere(); }
  void LoadFacebookUserImage(std::shared_ptr<UserProfile>, Ref<Image>) override {}
  void LoadFacebookNotifications() override {}
  ::LoginState LoginState() const override { return ::LoginState::None; }
  std::optional<AccessToken> UserToken() const override { return std::nullopt; }
  void Initialize() override { InitCompleteEvent.Dispatch(); }
  void SetGraphAPI(const std::string&) override {}
  void Login() override { LoginCompleteEvent.Dispatch(); }
  void Logout() override {}
};
// Without a dialog of the platform a mail does it.
struct ShareByMail final : INativeShare {
  void InviteFriends() override {
    MailInfo mail;
    mail.SetDestinationEmails({});
    mail.SetSubject("Plok");
    mail.SetBody(Texts::GetText("CONNECT_RECOMMEND_INFO") + "\n" + Addresses::Get().googlePlay);
    MailSender::SendEMail(mail);
  }
  void ShareTournament() override { NotHere(); }
  void ShareLeaderboard(const std::string&, int, const std::string&) override { NotHere(); }
  void ShareWithScreenshot(const std::string&, const std::string&) override { NotHere(); }
};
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
  builder.StandIn<NoFacebook>().As<IFacebookManager>().As<IFacebookService>();
  builder.StandIn<ShareByMail>().As<INativeShare>();
  builder.StandIn<NoAds>().As<IAdsManager>();
  builder.StandIn<NoPrivacyMetadata>().As<IPrivacyMetadata>();
  builder.StandIn<NoAppleAccount>().As<ISignInWithApple>();
}
