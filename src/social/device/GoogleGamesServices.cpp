#include "social/device/GoogleGamesServices.h"

#include "engine/Prefs.h"
#include "framework/Debug.h"
#include "platform/GameServicesKit.h"

static const Register<GoogleGamesServices> type;

static constexpr const char* AutoSignInKey = "AutoGPGSSignIn";

void GoogleGamesServices::OnStart() {
  if (!ServiceLocator::Find<IGameServicesKit>() || !_kit->IsSupported()) return;
  if (Debug::isDebugBuild) _kit->EnableDebugLog();
  _kit->Activate();
  platformActive = true;
  if (Prefs::GetInt(AutoSignInKey) != 0) SignIn();
}

void GoogleGamesServices::SignIn() {
  if (platformActive && !signedIn) _kit->Authenticate({*this, &GoogleGamesServices::ProcessAuthentication});
}

void GoogleGamesServices::ProcessAuthentication(bool success) {
  if (!success) return;
  Prefs::SetInt(AutoSignInKey, 1);
  signedIn = true;
  onSigned(true);
}

void GoogleGamesServices::SignOut() {
  if (!signedIn) return;
  _kit->SignOut();
  Prefs::DeleteKey(AutoSignInKey);
  signedIn = false;
  onSigned(false);
}

void GoogleGamesServices::ShowAchievements() {
  if (signedIn) _kit->ShowAchievements();
}

void GoogleGamesServices::UnlockAchievement(const std::string& id) {
  if (!signedIn) return;
  _kit->ReportProgress(id, 100, {*this, [id](bool success) {
                                   if (success) Prefs::SetInt(id, 1);
                                 }});
}
