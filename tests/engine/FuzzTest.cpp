// Thousands of damaged screens: whatever a content file says, it is loaded, shown, tapped and closed without
// a crash, a hang or a hunger for memory. What is damaged are names, values and elements of the game's own
// files.
#include <pugixml.hpp>
#include <random>
#include <sstream>

#include "engine/ContentFixture.h"
#include "engine/Input.h"
#include "engine/drawing/Stage.h"

namespace {

namespace fs = std::filesystem;

class FuzzTest : public ContentTest {
 protected:
  FuzzTest() {
    // The game's own content, and beside it a folder for what is damaged.
    engine.reset();
    engine = std::make_unique<Engine>(EngineOptions{.drawing = false});
    for (auto place :
         {"Common", "Materials", "Prefabs", "Effects", "Explosions", "Scenes", "Fonts", "atlas"}) {
      fs::create_directories(fs::path(folder) / place);
      for (auto kind : {".xml", ".ttf", ".otf", ".atlas", ".pix", ".sheet"})
        for (auto& file : Resources::Files(place, kind)) {
          fs::create_symlink(file, fs::path(folder) / place / fs::path(file).filename());
          if (kind == std::string(".xml")) Collect(file);
        }
    }
    Restart();
  }

  void Collect(const std::string& file) {
    pugi::xml_document document;
    if (!document.load_file(file.c_str())) return;
    for (auto& found : document.select_nodes("//*")) {
      elements.push_back(found.node().name());
      for (auto a : found.node().attributes()) {
        attributes.push_back(a.name());
        values.push_back(a.value());
      }
    }
    std::ostringstream text;
    document.save(text);
    sources.push_back(text.str());
  }

  template <class T>
  T Any(const std::vector<T>& list) {
    return list[random() % list.size()];
  }

  void Damage(pugi::xml_document& document) {
    std::vector<pugi::xml_node> all;
    for (auto& found : document.select_nodes("//*")) all.push_back(found.node());
    auto element = Any(all);
    std::vector<pugi::xml_attribute> own(element.attributes_begin(), element.attributes_end());
    bool root = element == document.document_element();
    switch (random() % 8) {
      case 0:
      case 1:
      case 2:
        if (!own.empty()) Any(own).set_value((random() % 2 ? Any(extremes) : Any(values)).c_str());
        return;
      case 3:
        if (!own.empty()) Any(own).set_name(Any(attributes).c_str());
        return;
      case 4: element.append_attribute(Any(attributes).c_str()) = Any(values).c_str(); return;
      case 5: element.set_name(Any(elements).c_str()); return;
      case 6:
        if (!root) element.parent().remove_child(element);
        return;
      case 7: Any(all).append_copy(element); return;
    }
  }

  // Another round:  --gtest_filter='Fuzz*' --gtest_random_seed=7
  std::mt19937 random{20240512u + unsigned(GTEST_FLAG_GET(random_seed))};
  std::vector<std::string> sources, elements, attributes, values;
  const std::vector<std::string> extremes = {"",
                                             "-1",
                                             "0",
                                             "1e30",
                                             "-1e30",
                                             "1e-30",
                                             "99999999999999999999",
                                             "2147483647",
                                             "-2147483648",
                                             "nan",
                                             "true",
                                             "#",
                                             "#/",
                                             "# #",
                                             "#Panel/Label",
                                             "0 0 0 0",
                                             "1 2 3 4 5",
                                             "\xff\xfe",
                                             "<b><link=",
                                             "a\nb",
                                             "../x",
                                             "Fuzz",
                                             "Common",
                                             ",,,",
                                             "          ",
                                             std::string(5000, 'x')};
};

TEST_F(FuzzTest, DamagedScreensNeverCrash) {
  ASSERT_FALSE(sources.empty());
  constexpr int Rounds = 4000, RoundsAnEngine = 100;
  int shown = 0;
  for (int i = 0; i < Rounds; i++) {
    if (i % RoundsAnEngine == 0) Restart();
    pugi::xml_document document;
    document.load_string(Any(sources).c_str());
    for (auto n = random() % 4 + 1; n > 0; n--) Damage(document);
    std::ostringstream text;
    document.save(text);

    auto begin = std::chrono::steady_clock::now();
    auto screen = Show(text.str(), "Fuzz/" + std::to_string(i));
    for (int frame = 0; frame < 3; frame++) {
      Input::Press({float(frame), 0});
      Input::Release();
      engine->Frame(0.1);
      Stage::Get().Collect();
    }
    shown += screen && Stage::Get().painter.Calls() > 0;
    Destroy(screen);
    engine->Frame(0.1);
    std::chrono::duration<double> taken = std::chrono::steady_clock::now() - begin;
    ASSERT_LT(taken.count(), 5) << text.str();
  }
  EXPECT_GT(shown, Rounds / 2) << "most of them still show something";
}

}  // namespace
