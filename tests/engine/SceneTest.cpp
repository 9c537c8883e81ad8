// Scene changes, and who survives them.
#include "engine/ContentFixture.h"

namespace {

struct SceneWitness final : Component {
  static inline int left = 0;
  // Leaves something behind, as effects do.
  void OnDestroy() override {
    if (left++ == 0) NewObject("leftover");
  }
};
const Register<SceneWitness> witness;

using SceneTest = ContentTest;

TEST_F(SceneTest, ChangesAtTheStartOfTheNextFrame) {
  Write("Scenes/Home", "<node name='HomeRoot'><SceneWitness/></node>");
  Write("Scenes/Map", "<node name='MapRoot'/>");
  std::vector<std::string> loaded;
  Scenes::OnLoaded().Add({*NewObject("listener"), [&](const std::string& name) { loaded.push_back(name); }});
  KeepAcrossScenes(FindObject("listener"));
  NewObject("made by hand");
  Scenes::Load("Home");
  EXPECT_TRUE(Scenes::Loading());
  engine->Frame(0.02);
  EXPECT_EQ(Scenes::ActiveName(), "Home");
  EXPECT_FALSE(FindObject("made by hand"));

  auto kept = NewObject("kept", FindObject("HomeRoot"));
  kept->position = {1, 2};
  Vec2 place = kept->WorldPosition();
  KeepAcrossScenes(kept);
  SceneWitness::left = 0;
  Scenes::Load("Map");
  EXPECT_TRUE(FindObject("HomeRoot")) << "this frame still belongs to it";
  engine->Frame(0.02);
  EXPECT_FALSE(FindObject("HomeRoot"));
  EXPECT_FALSE(FindObject("leftover"));
  EXPECT_TRUE(FindObject("MapRoot"));
  EXPECT_EQ(kept->WorldPosition(), place);
  EXPECT_EQ(loaded, (std::vector<std::string>{"Home", "Map"}));

  lines.clear();
  Scenes::Load("Nowhere");
  engine->Frame(0.02);
  EXPECT_EQ(Scenes::ActiveName(), "Map");
  EXPECT_TRUE(FindObject("MapRoot"));
  EXPECT_FALSE(lines.empty());
}

}  // namespace
