// Opens every screen and piece of content/ in every language and on five shapes of screens, and names each
// text that does not fit its box, each button under another, each closed window that shows, and each name
// that leads to nothing.
#include <gtest/gtest.h>

#include <filesystem>
#include <set>

#include "data/PlayerPrefsManager.h"
#include "engine/Calls.h"
#include "engine/Driver.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Text.h"
#include "engine/Widgets.h"
#include "engine/drawing/Screen.h"
#include "engine/loading/ContentFile.h"
#include "engine/loading/TemplateLoader.h"
#include "framework/ServiceLocator.h"
#include "fx/FxLanguage.h"
#include "fx/FxLanguageMaterials.h"
#include "fx/Texts.h"
#include "game/Game.h"
#include "game/ShowScreen.h"
#include "map/Map.h"
#include "shell/StackableWindow.h"

namespace {

struct Shape {
  const char* name;
  int width, height;
};
constexpr Shape Shapes[] = {
    {"16:9", 720, 1280}, {"4:3", 960, 1280}, {"19.5:9", 590, 1280}, {"20:9", 576, 1280}, {"22:9", 524, 1280}};

std::string PathOf(Ref<SceneObject> object) {
  std::string path;
  for (; object; object = object->Parent()) path = object->name + (path.empty() ? "" : "/") + path;
  return path;
}

// Labels may also be designed with a sample of what code will write there.
bool LooksLikeAKey(std::string_view text) {
  return text.size() > 2 &&
         std::all_of(text.begin(), text.end(), [](char c) { return (c >= 'A' && c <= 'Z') || c == '_'; });
}

// What scrolls is cut off by design.
bool Scrolls(const Ref<SceneObject>& object) {
  return object->GetInParents<ClipArea>() || object->GetInParents<Map>();
}

struct Screens : testing::Test {
  ~Screens() override { SetLogSink({}); }
  void Listen() {
    SetLogSink([this](Severity severity, std::string_view line) {
      if (severity != Severity::INFO) faults.insert(screen + ": " + std::string(line));
    });
  }

  // All templates that are looked at as they are: the pieces of effects have no place of their own.
  static std::vector<std::string> All() {
    std::vector<std::string> all;
    auto root = std::filesystem::path(Resources::File("Common")).parent_path();
    for (auto folder : {"UI", "Scenes"})
      for (auto& entry : std::filesystem::recursive_directory_iterator(root / folder))
        if (entry.path().extension() == ".xml")
          all.push_back(entry.path().lexically_relative(root).replace_extension().string());
    std::sort(all.begin(), all.end());
    return all;
  }

  static void Speak(const std::string& language) {
    PlayerPrefsManager::state.settingsLanguage = language;
    Texts::LoadLanguageJson();
    Texts::LoadLanguageFont();
    ServiceLocator::Resolve<IFxLanguageMaterials>()->Reset();
    for (auto& label : FindAll<FxLanguage>(true)) label->Init();
  }

  void Fault(const std::string& where, const Ref<SceneObject>& object, const std::string& what) {
    faults.insert(screen + where + ": " + PathOf(object) + " " + what);
  }

  void CheckTexts(const std::string& where) {
    for (auto& text : FindAll<Text>()) {
      if (!text->ActiveAndEnabled() || text->text.empty()) continue;
      if (!text->Fits()) Fault(where, text->Owner(), "cuts off \"" + text->text + "\"");
    }
  }

  void CheckButtons(const std::string& where) {
    for (auto& button : FindAll<Button>()) {
      if (!button->ActiveAndEnabled() || !button->interactable || Scrolls(button->Owner())) continue;
      const Vec2 center = button->Owner()->WorldArea().Center(), half = Engine::Get().ViewSize() * 0.5f;
      if (std::abs(center.x) > half.x || std::abs(center.y) > half.y) continue;  // waits out of sight
      auto hits = Input::RaycastAll(center);
      if (hits.empty()) continue;  // in a group that takes no taps
      auto top = hits.front().object->GetInParents<Button>();
      if (!top || top == button || top->Owner()->WorldArea().Size().x > half.x * 1.9f)
        continue;  // or the whole screen
      Fault(where, button->Owner(), "lies under " + top->Owner()->name);
    }
  }

  void CheckClosedWindows(const std::string& where) {
    if (!screen.starts_with("Scenes/")) return;  // a window by itself is shown without being opened
    const Vec2 half = Engine::Get().ViewSize() * 0.5f;
    for (auto& window : FindAll<StackableWindow>()) {
      if (window->IsOpen()) continue;
      for (auto& button : window->Owner()->GetAllInChildren<Button>()) {
        const Area area = button->Owner()->WorldArea();
        if (area.Size().x > 0 && area.max.y > -half.y && area.min.y < half.y && area.max.x > -half.x &&
            area.min.x < half.x)
          Fault(where, button->Owner(), "shows while its window is closed");
      }
    }
  }

  void CheckNames() {
    for (auto& button : FindAll<Button>(true))
      if (!button->click.empty() && !Calls::Known(button->Owner(), button->click))
        Fault("", button->Owner(), "calls " + button->click + ", which nobody knows");
    for (auto& label : FindAll<FxLanguage>(true))
      if (auto& key = label->Key(); LooksLikeAKey(key) && !Texts::state.languageJson->contains(key))
        Fault("", label->Owner(), "has the unknown key " + key);
  }

  std::string screen;
  std::set<std::string> faults;
};

// Every fourth screen, so that the cases run side by side.
struct FourthOfScreens : Screens, testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(Screens, FourthOfScreens, testing::Range(0, 4));

TEST_P(FourthOfScreens, CutsNothingOffCoversNoButtonAndNamesWhatIsThere) {
  std::vector<std::string> all;
  {
    Engine engine({.drawing = false});
    all = All();
  }
  ASSERT_GT(all.size(), 5u);
  for (auto i = std::size_t(GetParam()); i < all.size(); i += 4) {
    const std::string& name = screen = all[i];
    Driver play(
        [&](Engine& engine) {
          PrepareGame(engine, {});
          Listen();
          ShowScreen(name);
        },
        {.drawing = false});
    play.Play(2.5);
    CheckNames();
    for (auto& shape : Shapes) {
      Engine::Get().screenWidth = shape.width;
      Engine::Get().screenHeight = shape.height;
      play.Frames(2);
      CheckButtons(std::string(" on ") + shape.name);
      CheckClosedWindows(std::string(" on ") + shape.name);
      if (shape.height > 2.2 * shape.width) continue;  // as wide as 19.5:9: texts have the same room
      for (auto& config : PlayerPrefsManager::state.languageConfigs.languages) {
        Speak(config.language);
        play.Frames();
        CheckTexts(" in " + config.language);
      }
    }
  }
  std::string list;
  for (auto& fault : faults) list += fault + "\n";
  EXPECT_EQ(list, "");
}

}  // namespace
