#include "game/Game.h"

#include "analytics/stream/ErrorAnalytics.h"
#include "data/PlayerPrefsManager.h"
#include "developer/tools/Services.h"
#include "engine/Files.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "framework/HybridDebug.h"
#include "framework/LogManager.h"
#include "framework/logging/LineFormatter.h"
#include "game/Launch.h"
#include "game/PlokServiceLocatorProvider.h"

namespace {
void StartLogging() {
  ErrorAnalytics::Get().Init();
  HybridDebug::Start({.tracker = &ErrorAnalytics::Get(), .logFile = Files::DataFolder() + "/plok.log"});
  auto libraries = std::make_shared<LogConfig>(std::make_shared<LineFormatter>());
  libraries->AddTarget(LogLevel::Warn, LogLevel::Fatal, std::make_shared<HybridLogTarget>());
  LogManager::Init(libraries);
}
}  // namespace

void PrepareGame(Engine&, const GameOptions& options) {
  StartLogging();
  PlokServiceLocatorProvider::Get().Choose(options);
  ServiceLocator::SetServiceLocatorProvider(PlokServiceLocatorProvider::Get());
  PlayerPrefsManager::Init();
  if (!options.language.empty()) PlayerPrefsManager::SpeakForNow(options.language);
  Instantiate(LoadTemplate("UI/Main"));
  if (options.developers) StartDeveloperTools();
}

void StartGame(Engine&, const GameOptions& options) {
  StartLogging();
  PlokServiceLocatorProvider::Get().Choose(options);
  Launch::wantedLanguage = options.language;
  if (options.developers) StartDeveloperTools();
  Scenes::Load("Launch");
}
