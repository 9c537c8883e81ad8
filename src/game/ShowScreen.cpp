#include "game/ShowScreen.h"

#include "data/DataManager.h"
#include "data/LevelFile.h"
#include "data/state/HatTrickState.h"
#include "data/state/LevelState.h"
#include "data/state/LooksState.h"
#include "data/state/ProgramState.h"
#include "data/state/ProgressState.h"
#include "engine/Animator.h"
#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Graphic.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "framework/Json.h"
#include "fx/FxFade.h"
#include "fx/Prefabs.h"
#include "fx/SwingFx.h"
#include "fx/WindowFx.h"
#include "map/MapSection.h"
#include "shell/UIPopupWindow.h"

namespace {

void Open(const Ref<SceneObject>& piece) {
  if (auto popup = piece->GetInChildren<UIPopupWindow>(true)) return popup->Open();
  for (auto& fade : piece->GetAllInChildren<FxFade>(true)) fade->FadeIn();
  for (auto& tab : piece->GetAllInChildren<FxMoveInOutTab>(true)) tab->Open();
  for (auto& tab : piece->GetAllInChildren<FxMoveInOutTabRadial>(true)) tab->MoveIn();
  for (auto& pop : piece->GetAllInChildren<FxPopInOut>(true)) pop->Open();
  for (auto& animator : piece->GetAllInChildren<Animator>())
    if (!animator->Get<FxMoveInOutTab>() && !animator->Get<FxPopInOut>())
      for (auto& clip : animator->clip)
        if (clip.name == "Show") animator->SetTrigger("Show");
}

// As the map does before a level.
void ChooseBackground(const Level& level) {
  auto land = level.section ? LoadTemplate(Prefabs::SectionPath(level.section->num)) : nullptr;
  if (auto section = land ? land->Get<MapSection>() : nullptr)
    levelState.sprGameBackground = section->GetBackgroundSprite();
}

// A player who has just come to that level.
void ComeTo(int number) {
  auto data = DataManager::Instance();
  auto& levels = data->levelList;
  if (levels.empty()) return;
  progressState.Reach(std::clamp(number, 1, int(levels.size())) - 1);
  for (int i = 0; i < progressState.worldLevelId; i++) {
    auto& level = *levels[std::size_t(i)];
    level.status.stars = 3 - i % 3;
    level.section->monumentStars[std::size_t(i / LevelsPerMonument % MonumentsPerSection)] +=
        level.status.stars;
  }
  hatTrickState.hatTrickSeen = true;
  levelState.currentLevel = levels[std::size_t(progressState.worldLevelId)];
  data->LoadLevelData(*levelState.currentLevel);
  ChooseBackground(*levelState.currentLevel);
}

}  // namespace

bool ShowScreen(const std::string& path, int level) {
  constexpr std::string_view Scene = "Scenes/";
  if (path.starts_with(Scene) && Resources::Exists(path)) {
    Engine::Get().Frame(0);  // the world is read
    ComeTo(level);
    programState.scene = path.substr(Scene.size());
    return Scenes::Load(programState.scene), true;
  }
  Engine::Get().Frame(0);  // the settings are read
  auto backdrop = NewObject("Backdrop");
  backdrop->Fill();
  backdrop->Add<Image>()->color = {0.45f, 0.6f, 0.8f, 1};
  auto piece = Instantiate(LoadTemplate(path));
  if (!piece) return false;
  piece->SetActive(true);
  Open(piece);
  return true;
}

bool ShowLevel(const std::string& numberOrFile) {
  Engine::Get().Frame(0);  // the player is read, who would else be put back to the first level afterwards
  auto& data = *DataManager::Instance();
  std::shared_ptr<Level> level;
  if (auto text = Files::Read(numberOrFile)) {
    level = std::make_shared<Level>();
    level->num = 1;
    std::string error;
    auto first = JsonValue::Parse(*text, &error)["DATA"][0];
    if (!error.empty()) return LogError("{}: {}", numberOrFile, error), false;
    if (first.Has("POT")) level->pot = first["POT"].Int(40);
    auto faults = LevelFile::LoadParts(*level, first["DATA"], looksState.levelDefaultHeight);
    for (auto& fault : faults) LogError("{}", fault.Place(numberOrFile));
    if (!faults.empty()) return false;
  } else {
    std::size_t index = std::size_t(std::atoi(numberOrFile.c_str())) - 1;
    if (index >= data.levelList.size()) return LogError("there is no level {}", numberOrFile), false;
    level = data.levelList[index];
    if (!data.LoadLevelData(*level)) return false;
  }
  levelState.currentLevel = level;
  ChooseBackground(*level);
  progressState.Reach(std::max(level->worldLevelId, 0));
  programState.scene = SceneName::Game;
  Scenes::Load(SceneName::Game);
  return true;
}
