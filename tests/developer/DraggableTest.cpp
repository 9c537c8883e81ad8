// What all developers' windows share: how they open, where they lie, and their toggles.
#include <gtest/gtest.h>

#include "developer/DraggableGUI.h"
#include "engine/Driver.h"
#include "engine/Graphic.h"
#include "engine/Resources.h"
#include "engine/Text.h"
#include "game/Game.h"

namespace {

struct Switches final : DraggableGUI {
  void DrawContent() override {
    free = DrawToggle(free, "Free");
    if (free) guarded = DrawToggle(guarded, "Guarded", 0.1f, 7, guard, false);
    DrawTick(free);
  }
  bool free = false, guarded = false;
  ToggleCallback guard;
};

class DraggableTest : public testing::Test {
 protected:
  Ref<DraggableGUI> Open(const char* name) {
    EXPECT_TRUE(DraggableGUI::FindAndEnable(name));
    play.Frames();
    return play.Get(name)->Get<DraggableGUI>();
  }
  static Area Pixels(const Ref<SceneObject>& object) {
    const Area area = object->WorldArea();
    return {Input::ToPixel({area.min.x, area.max.y}), Input::ToPixel({area.max.x, area.min.y})};
  }

  Driver play{[](Engine& engine) { PrepareGame(engine, {.developers = true}); },
              {.drawing = false, .width = 1080, .height = 1920}};
};

TEST_F(DraggableTest, WindowsOpenBesideEachOtherAndTheTouchedOneComesToTheTop) {
  const auto first = Open("GameSparksDebug"), second = Open("GameSparksTest");
  const auto third = Instantiate(second, second->Owner()->Parent());
  play.Frames();
  EXPECT_EQ(first->offset, Vec2(0, 0));
  EXPECT_EQ(second->offset, Vec2(60, 60));
  EXPECT_EQ(third->offset, Vec2(120, 120));
  EXPECT_NEAR((Pixels(third->Owner()).min - Vec2(135, 170)).Length(), 0, 0.1);

  const Vec2 onAll = Input::ToWorld({300, 300});
  EXPECT_EQ(Input::RaycastAll(onAll).at(0).object->GetInParents<DraggableGUI>(), third);
  play.Tap(Input::ToWorld({20, 60}));
  EXPECT_EQ(Input::RaycastAll(onAll).at(0).object->GetInParents<DraggableGUI>(), first);
  EXPECT_EQ((std::vector{second->Depth(), third->Depth(), first->Depth()}), (std::vector{0, -1, -2}));
}

TEST_F(DraggableTest, AWindowFollowsTheFingerButNeverLeavesTheScreen) {
  const auto window = Open("GameSparksTest");
  auto drag = [&](Vec2 from, Vec2 to) { play.Drag(Input::ToWorld(from), Input::ToWorld(to), 1); };
  drag({100, 80}, {400, 680});
  EXPECT_NEAR((window->offset - Vec2(300, 600)).Length(), 0, 30) << "less the way that is still a tap";

  drag(Pixels(window->Owner()).min + Vec2(5, 5), {3000, -3000});
  EXPECT_NEAR((Pixels(window->Owner()).min - Vec2(1080 - 25, -25)).Length(), 0, 0.1);
  EXPECT_NEAR((window->offset - Vec2(1080 - 25 - 15, -25 - 50)).Length(), 0, 0.1);
  drag({1070, 10}, {-3000, 5000});
  EXPECT_NEAR(Pixels(window->Owner()).max.x, 25, 0.1);
  EXPECT_NEAR(Pixels(window->Owner()).min.y, 1920 - 25, 0.1);

  window->Close();
  EXPECT_EQ(Open("GameSparksTest"), window);
  EXPECT_EQ(window->offset, Vec2());
}

TEST_F(DraggableTest, TheFingerThatIsDownAtTheFirstOpeningDragsNothing) {
  const auto window = Open("GameSparksTest");
  Input::Press(Input::ToWorld({1000, 1800}), 1);
  play.Frames();
  const auto fresh = Instantiate(window, window->Owner()->Parent());
  play.Frames();
  play.Drag(Input::ToWorld({200, 130}), Input::ToWorld({500, 900}));
  EXPECT_EQ(fresh->offset, Vec2(60, 60));
  Input::Release(1);
  play.Frames(3);
  play.Drag(Input::ToWorld({200, 130}), Input::ToWorld({500, 900}));
  EXPECT_GT(fresh->offset.y, 600);
}

TEST_F(DraggableTest, OnlyAWindowsNameOpensSomething) {
  const std::string before = play.Tree();
  for (auto name : {"", "Nothing", "Button", "Popups"})
    EXPECT_FALSE(DraggableGUI::FindAndEnable(name)) << name;
  EXPECT_EQ(play.Tree(), before);

  const auto asleep = Instantiate(LoadTemplate("Developer/Row"));
  asleep->SetActive(false);
  Instantiate(LoadTemplate("Developer/GameSparksTest"), asleep)->name = "Placed";
  asleep->Find("Placed")->SetActive(false);
  asleep->SetActive(true);
  EXPECT_EQ(Open("Placed")->Owner()->Parent(), asleep);
}

TEST_F(DraggableTest, TogglesAnswerTapsAndAskTheirCallback) {
  const auto window = Instantiate(LoadTemplate("Developer/Window"))->Add<Switches>();
  play.Frames(2);
  EXPECT_NEAR(Pixels(play.Get("Toggle/Box")).Size().x, 27, 0.1);
  EXPECT_NEAR(Pixels(play.Get("Tick/Box")).Size().x, 43, 0.1);
  EXPECT_FALSE(play.Shows("Mark"));
  const Vec2 firstBox = play.Get("Toggle/Box")->WorldPosition();
  play.Tap(firstBox);
  EXPECT_TRUE(window->free);
  EXPECT_TRUE(play.Shows("Tick/Mark") && play.Shows("Toggle/Mark"));

  std::string asked;
  window->guard = [&](int index, bool state) { return asked += fmt::format("{} {}", index, state), false; };
  play.Tap("Toggle/Box");
  EXPECT_EQ(asked, "7 true");
  EXPECT_FALSE(window->guarded);

  play.Tap(firstBox);
  EXPECT_EQ(play.Label("Toggle/Label"), "Free") << "what is no longer drawn has gone";
  EXPECT_FALSE(play.Shows("Mark"));
}

}  // namespace
