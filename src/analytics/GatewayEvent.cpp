#include "analytics/GatewayEvent.h"

#include "backend/ILoginService.h"
#include "data/GameState.h"
#include "data/PlayerPrefsManager.h"
#include "engine/Device.h"
#include "framework/ServiceLocator.h"
#include "shell/MainManager.h"

namespace {
std::string LoggedInUser() {
  auto login = ServiceLocator::Find<ILoginService>();
  return login && login->IsAuthenticated() ? login->UserId() : std::string();
}
}  // namespace

bool GatewayEvent::Enabled() { return PlayerPrefsManager::state.enableDeltaDNA; }

GatewayEvent& GatewayEvent::operator()(std::string_view key, JsonValue value) {
  parameters.Set(key, std::move(value));
  return *this;
}

double GatewayEvent::Widened(float value) {
  char text[32];
  double wide = value;
  std::from_chars(text, std::to_chars(std::begin(text), std::end(text), value).ptr, wide);
  return wide;
}

GatewayEvent& GatewayEvent::Common() {
  auto& add = *this;
  add("clientVersion", Device::AppVersion());
  add("progressLevelsCompleted", mainState.worldLevelId);
  add("resourceBalanceCoins", MainManager::coins());
  add("resourceBalancePowerUpUndo", MainManager::undo());
  add("resourceBalancePowerUpExplode", MainManager::star());
  add("resourceBalancePowerUpHorizontal", MainManager::row());
  add("resourceBalancePowerUpVertical", MainManager::col());
  return Session()("zkvID", LoggedInUser());
}

GatewayEvent& GatewayEvent::Session() {
  auto& add = *this;
  add("firstSession", mainState.firstSession);
  add("commonABTesting", PlayerPrefsManager::state.segment);
  return add("userIDFA", mainState.userAdvertisingId);
}

GatewayEvent& GatewayEvent::MissionName(bool withTutorialParam) {
  auto& add = *this;
  const auto& level = mainState.currentLevel;  // none on the map before the first level of a run
  const GameMode game = mainState.gameMode;
  const LevelMode mode = mainState.levelMode;
  const char* gameName = game == GameMode::SAGA ? "saga" : game == GameMode::BONUS ? "bonus" : "other";
  const char* modeName = mode == LevelMode::HISTORY ? "history" : mode == LevelMode::EXTRA ? "extra" : "farm";
  if (withTutorialParam) add("isTutorial", level && level->tutorial != 0);
  add("missionID", mainState.levelGuid);
  return add("missionName", fmt::format("{}_{}_{}", gameName, modeName, level ? level->num : 0));
}

void GatewayEvent::Send(Outlet outlet) {
  AnalyticsSink::Record({outlet, std::move(name), std::move(parameters)});
}
