#include "map/Map.h"

#include "engine/Time.h"
#include "fx/Music.h"
#include "map/MapGUI.h"
#include "shell/IQueueManager.h"
#include "shell/MainManager.h"
#include "shell/TabAndroidExitApp.h"

static const Register<Map> type;

void Map::OnStart() {
  Time::SetTargetFrameRate(MainManager::FRAME_RATE_AVERAGE);
  if (Music::Instance) Music::Instance->StartOrStopSong();
  if (MapGUI::Instance) MapGUI::Instance->Open(0);
  dragActive = true;
  LazySLV<IQueueManager>()->ShowQueue();
}

void Map::SelectLevel(const std::shared_ptr<Level>& level, float, bool) {
  MainManager::state.currentLevel = level;
  LazySLV<IQueueManager>()->OnContinueQueue();
}

void Map::OnQueryExit() {
  if (TabAndroidExitApp::Instance) TabAndroidExitApp::Instance->Open();
}

void Map::FlyingCoins(Vec2, float, bool) { MainManager::state.flyingCoins = 0; }
