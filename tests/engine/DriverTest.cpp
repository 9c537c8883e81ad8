// The driver plays a little scene as a player would, and says what is in its way.
#include "engine/Driver.h"

#include "engine/Input.h"
#include "engine/Prefs.h"
#include "engine/Text.h"
#include "engine/Time.h"
#include "engine/Widgets.h"

namespace {

// A panel with a button that counts its taps and opens a dimmer over itself for a second.
struct Counter final : Component {
  Ref<SceneObject> dimmer;
  void OnStart() override { Show(); }
  void OnUpdate() override {
    if (Input::BackPressed()) Prefs::SetInt("taps", 0), Show();
  }
  void Tapped() {
    Prefs::SetInt("taps", Prefs::GetInt("taps") + 1);
    Show();
    StartRoutine(Dim());
  }
  Routine Dim() {
    dimmer->SetActive(true);
    co_await Seconds(1);
    dimmer->SetActive(false);
  }
  void Show() { Owner()->GetInChildren<Text>()->text = std::to_string(Prefs::GetInt("taps")); }
};
const Register<Counter> type;

void StartLittleGame(Engine&) {
  auto panel = NewObject("Panel");
  auto button = NewObject("Button", NewObject("Row", panel));
  button->Add<TapArea>();
  button->position = {1, -2};
  NewObject("Label", button)->Add<Text>();
  auto counter = panel->Add<Counter>();
  button->Add<Button>()->onClick.Add({*counter, &Counter::Tapped});
  counter->dimmer = NewObject("Dimmer");
  counter->dimmer->size = {20, 20};
  counter->dimmer->Add<TapArea>();
  counter->dimmer->SetActive(false);
}

TEST(Driver, TapsReadsWaitsAndStartsAgain) {
  Driver play(StartLittleGame, {.drawing = false});
  EXPECT_EQ(play.Label("Panel/Button"), "0");
  play.Tap("Panel/Button");
  EXPECT_EQ(play.Label("Button/Label"), "1");

  EXPECT_THROW(play.Tap("Button"), std::runtime_error) << "the dimmer covers it";
  EXPECT_THROW(play.Tap("Nowhere"), std::runtime_error);
  EXPECT_THROW(play.WaitFor("Nowhere", 0.5), std::runtime_error);
  play.WaitForEnd("Dimmer", 1.1);
  play.Tap("Button");

  auto before = Calendar::UtcMilliseconds();
  play.Restart(3600);
  EXPECT_EQ(play.Label("Button"), "2");
  EXPECT_NEAR(double(Calendar::UtcMilliseconds() - before), 3'600'000, 100);
  play.Back();
  EXPECT_EQ(play.Label("Button"), "0");
}

}  // namespace
