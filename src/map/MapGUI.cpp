#include "map/MapGUI.h"

#include "data/DataManager.h"
#include "data/GameState.h"
#include "fx/WindowFx.h"

static const Register<MapGUI> type;

void MapGUI::Bind(Fields& f) { f("buttons", buttons); }

void MapGUI::Open(float delay) {
  if (open || mainState.scene != "Map") return;
  open = true;
  for (auto& b : buttons)
    if (b) b->Open(delay);
}

void MapGUI::Close(float delay) {
  if (!open) return;
  open = false;
  for (auto& b : buttons)
    if (b) b->Close(delay);
}

void MapGUI::HatTrickPopupSeen() {
  mainState.hatTrickSeen = true;
  DataManager::Instance()->SavePlayerFile();
}
