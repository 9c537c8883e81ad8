#include "game/Game.h"

#include "data/PlayerPrefsManager.h"
#include "engine/Files.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "framework/HybridDebug.h"
#include "game/Launch.h"
#include "game/OtherSide.h"
#include "game/PlokServiceLocatorProvider.h"

namespace {
void StartLogging() { HybridDebug::Start({.logFile = Files::DataFolder() + "/plok.log"}); }
}  // namespace

void PrepareGame(Engine&, const GameOptions& options) {
  StartLogging();
  OtherSide::Get().Choose(options);
  ServiceLocator::SetServiceLocatorProvider(PlokServiceLocatorProvider::Get());
  PlayerPrefsManager::Init();
  if (!options.language.empty()) PlayerPrefsManager::state.settingsLanguage = options.language;
  Instantiate(LoadTemplate("UI/Main"));
}

void StartGame(Engine&, const GameOptions& options) {
  StartLogging();
  OtherSide::Get().Choose(options);
  Launch::wantedLanguage = options.language;
  Scenes::Load("Launch");
}
