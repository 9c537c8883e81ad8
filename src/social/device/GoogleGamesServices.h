// The player's sign-in at the platform's game services, and the unlocking of achievements there. Who has
// signed in once is signed in at every start, until they sign out.
#pragma once

#include "engine/Scene.h"
#include "framework/ServiceLocator.h"

class IGameServicesKit;

class GoogleGamesServices final : public Component {
 public:
  static inline Once<GoogleGamesServices> Instance;

  Event<bool> onSigned;  // in, or out
  bool IsSignedIn() const { return signedIn; }
  void SignIn();
  void SignOut();
  // Both do nothing for a player who is not signed in.
  void ShowAchievements();
  void UnlockAchievement(const std::string& id);  // the preference of that name is 1 once it is confirmed

  void OnCreate() override { Instance.Claim(*this); }
  void OnStart() override;

 private:
  void ProcessAuthentication(bool success);

  LazySLV<IGameServicesKit> _kit;
  bool signedIn = false, platformActive = false;
};
