#include "map/hud/MapGUIHatTrickButton.h"

#include "data/PlayerPrefsManager.h"
#include "data/state/HatTrickState.h"
#include "framework/PerGame.h"
#include "fx/FxLanguage.h"
#include "fx/WindowFx.h"
#include "level/TabHatTrick.h"

static const Register<MapGUIHatTrickButton> type;

// The count in the settings stands for a run that ended before the hat was saved: only the first map of a run
// takes it.
static bool storedItemsTaken = false;
static const PerGame renewed(storedItemsTaken);

void MapGUIHatTrickButton::Bind(Fields& f) {
  f("popInOut", popInOut)("timerTx", timerTx)("timerOb", timerOb)("counterTx", counterTx);
  f("counterOb", counterOb)("Open", &MapGUIHatTrickButton::Open);
}

void MapGUIHatTrickButton::OnCreate() {
  if (!Instance.Claim(*this) || std::exchange(storedItemsTaken, true)) return;
  hatTrickState.hatTrickItems =
      std::max(hatTrickState.hatTrickItems, PlayerPrefsManager::state.hatTrickItems);
  PlayerPrefsManager::SetHatTrickItems(true);
}

void MapGUIHatTrickButton::PopIn(float delay) {
  MapGUIButton::PopIn(delay);
  Set();
}

void MapGUIHatTrickButton::SetOpen(bool open) {
  if (open != IsOpen()) open ? PopIn(0) : PopOut(0);
}

void MapGUIHatTrickButton::Set() {
  counterOb->SetActive(hatTrickState.hatTrickItems > 0);
  counterTx->SetText(hatTrickState.hatTrickItems);
}

void MapGUIHatTrickButton::SetTimer(std::string_view text) {
  timerOb->SetActive(!text.empty());
  timerTx->SetText(text);
}

void MapGUIHatTrickButton::SetTimerTag(std::string_view key) {
  timerOb->SetActive(true);
  timerTx->SetTagText(key);
}

void MapGUIHatTrickButton::Open() {
  if (TakesTap() && TabHatTrick::Instance) TabHatTrick::Instance->Open();
}
