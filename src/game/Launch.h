// The first scene: builds the services, reads the settings, and on the very first launch guesses the player's
// language and asks for his country. Then "Home" takes over.
#pragma once

#include "engine/Scene.h"
#include "framework/ServiceLocator.h"

class IDashEventManager;
class IUserLocation;

class Launch final : public Component {
 public:
  void OnCreate() override;
  void OnStart() override;

  static std::string_view CodeOfSystemLanguage();

  // Spoken in place of the player's own language: for tools. Empty: his.
  static inline std::string wantedLanguage;

 private:
  void ConfigureDIContainer();
  void ProviderIsReady();
  Routine FirstLaunch();
  static void GuessSettingsLanguageBySystemLanguage();
  Routine GetCountryCodeByIP();
  Routine LoadScene();

  bool _providerReady = false;
  LazySLV<IUserLocation> _userLocation;
  LazySLV<IDashEventManager> _plokDashManager;
};
