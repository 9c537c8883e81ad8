#include "game/ShowScreen.h"

#include "data/DataManager.h"
#include "engine/Animator.h"
#include "engine/Engine.h"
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

// A player who has just come to that level.
void ComeTo(int number) {
  auto data = DataManager::Instance();
  auto& levels = data->levelList;
  if (levels.empty()) return;
  auto& game = MainManager::state;
  game.worldLevelNum = std::clamp(number, 1, int(levels.size()));
  game.worldLevelId = game.worldLevelNum - 1;
  for (int i = 0; i < game.worldLevelId; i++) levels[std::size_t(i)]->status.stars = 3 - i % 3;
  game.currentLevel = levels[std::size_t(game.worldLevelId)];
  data->LoadLevelData(*game.currentLevel);
}

}  // namespace

bool ShowScreen(const std::string& path, int level) {
  constexpr std::string_view Scene = "Scenes/";
  if (path.starts_with(Scene) && Resources::Exists(path)) {
    Engine::Get().Frame(0);  // the world is read
    ComeTo(level);
    MainManager::state.scene = path.substr(Scene.size());
    return Scenes::Load(MainManager::state.scene), true;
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
