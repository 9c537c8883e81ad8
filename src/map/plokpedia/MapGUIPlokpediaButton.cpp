#include "map/plokpedia/MapGUIPlokpediaButton.h"

#include "data/Level.h"
#include "data/state/ProgressState.h"
#include "fx/FxBounce.h"
#include "fx/WindowFx.h"
#include "map/Plokpedia.h"
#include "shell/IMapStage.h"

static const Register<MapGUIPlokpediaButton> type;
static const Register<FxLanguagePlokpediaButton> labelType;

void FxLanguagePlokpediaButton::Init() {
  SetText(Plokpedia::Instance ? Plokpedia::Instance->PercentTx() : "");
}

void MapGUIPlokpediaButton::Bind(Fields& f) {
  f("popInOut", popInOut)("bounceFx", bounceFx)("percentTx", percentTx)("Open", &MapGUIPlokpediaButton::Open);
}

bool MapGUIPlokpediaButton::ComesWithTheOthers() const {
  return progressState.worldLevelNum > LevelsPerMonument;
}

void MapGUIPlokpediaButton::Bounce() { bounceFx->Init(); }

void MapGUIPlokpediaButton::Open() {
  if (Plokpedia::Instance && TakesTap()) Plokpedia::Instance->Open(0);
}
