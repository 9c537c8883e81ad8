#include "map/hud/MapGUILivesButton.h"

#include "data/Spending.h"
#include "data/state/LivesState.h"
#include "framework/GeneralFunctions.h"
#include "fx/FxBounce.h"
#include "fx/FxLanguage.h"
#include "fx/FxWobble.h"
#include "fx/WindowFx.h"
#include "shell/MainManager.h"
#include "store/TabLivesStore.h"

static const Register<MapGUILivesButton> type;

void MapGUILivesButton::Bind(Fields& f) {
  f("popInOut", popInOut)("iconT", iconT)("livesTx", livesTx)("timerTx", timerTx)("timerOb", timerOb);
  f("infiniteOb", infiniteOb)("bounce", bounce)("Open", &MapGUILivesButton::Open);
}

void MapGUILivesButton::PopIn(float delay) {
  MapGUIButton::PopIn(delay);
  refreshing.Stop();
  refreshing = StartRoutine(Refresh());
}

Routine MapGUILivesButton::Refresh() {
  for (;;) {
    Set();
    co_await Seconds(0.5f);
  }
}

void MapGUILivesButton::Set() {
  const bool infinite = livesState.livesInfiniteRemainingTime > 0,
             full = livesState.lives >= MainManager::livesDefault();
  infiniteOb->SetActive(infinite);
  livesTx->Owner()->SetActive(!infinite);
  if (full)
    livesTx->SetTagText("FULL");
  else
    livesTx->SetText(livesState.lives);
  timerOb->SetActive(infinite || !full);
  timerTx->SetText(GeneralFunctions::TimeStampToString(infinite ? livesState.livesInfiniteRemainingTime
                                                                : livesState.livesNextLifeRemainingTime));
}

void MapGUILivesButton::HeartLanded() {
  Set();
  bounce->Init();
}

void MapGUILivesButton::Open() {
  if (!TabLivesStore::Instance || !TakesTap()) return FxWobble::Refuse(iconT);
  TabLivesStore::Instance->Open(0, TabPath::MAP_LIVES);
}
