// The shared pieces of all screens, worked as a player works them. The demo scene is made of content files
// only.
#include "engine/Engine.h"
#include "engine/Graphic.h"
#include "engine/Input.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Widgets.h"

namespace {

TEST(DemoTest, ItsPanelOpensAndClosesByTaps) {
  std::vector<std::string> lines;
  SetLogSink([&](Severity, std::string_view line) { lines.emplace_back(line); });
  {
    Engine engine({.drawing = false});
    auto play = [&](double seconds) {
      for (double t = 0; t < seconds; t += 0.02) engine.Frame(0.02);
    };
    auto scene = Instantiate(LoadTemplate("Scenes/Demo"));
    ASSERT_TRUE(scene);
    auto panel = scene->Find("Window/Panel"), cross = panel->Find("ButtonClose"),
         plokie = scene->Find("Plokie");
    play(0.1);
    EXPECT_LT(panel->position.y, -13) << "out of sight until it is asked for";
    play(1);
    EXPECT_EQ(panel->position, Vec2());

    auto image = cross->Get<Image>();
    cross->Get<Button>()->pressedSprite = Sprite::Load("tick");
    Input::Press(cross->WorldPosition());
    play(0.1);
    EXPECT_EQ(image->overrideSprite, Sprite::Load("tick"));
    Input::Release();
    play(1);
    EXPECT_FALSE(image->overrideSprite);
    EXPECT_LT(panel->position.y, -13);

    Input::Press(plokie->WorldPosition());
    play(0.1);
    Input::Release();
    play(1);
    EXPECT_EQ(panel->position, Vec2());
  }
  SetLogSink({});
  for (auto& line : lines) ADD_FAILURE() << line;
}

}  // namespace
