#include "developer/tools/Services.h"

#include "data/state/ProgramState.h"
#include "developer/DeveloperMode.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "platform/LocalSettings.h"

void StartDeveloperTools() {
  const auto desk = Instantiate(LoadTemplate("Developer/Desk"));
  KeepAcrossScenes(desk);
  DeveloperMode::TurnOn(LocalSettings::Get("developer.testScene", SceneName::Map), desk);
}
