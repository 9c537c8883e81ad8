#include "game/ShowScreen.h"

#include "data/DataManager.h"
#include "engine/Animator.h"
#include "engine/Graphic.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "fx/FxFade.h"
#include "fx/SwingFx.h"
#include "fx/WindowFx.h"
#include "shell/MainManager.h"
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

// As the player finds it who has just begun.
void LoadScene(const std::string& name) {
  auto& game = MainManager::state;
  game.scene = name;
  auto data = DataManager::Instance();
  data->LoadSectionsData();
  if (!data->levelList.empty()) {
    game.currentLevel = data->levelList.front();
    data->LoadLevelData(*game.currentLevel);
  }
  Scenes::Load(name);
}

}  // namespace

bool ShowScreen(const std::string& path) {
  constexpr std::string_view Scene = "Scenes/";
  if (path.starts_with(Scene) && Resources::Exists(path)) {
    LoadScene(path.substr(Scene.size()));
    return true;
  }
  auto backdrop = NewObject("Backdrop");
  backdrop->Fill();
  backdrop->Add<Image>()->color = {0.45f, 0.6f, 0.8f, 1};
  auto piece = Instantiate(LoadTemplate(path));
  if (!piece) return false;
  piece->SetActive(true);
  Open(piece);
  return true;
}
