// The engine with a window: what the system reports reaches the game, at the right pace.
#include <SDL.h>

#include <chrono>
#include <thread>

#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "engine/Keys.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/drawing/Screen.h"

namespace {

void Report(SDL_Event event) { SDL_PushEvent(&event); }
void ReportWindow(SDL_WindowEventID what) {
  Report({.window = {.type = SDL_WINDOWEVENT, .event = std::uint8_t(what)}});
}
void ReportMouse(std::uint32_t type, int x, int y) {
  if (type == SDL_MOUSEMOTION)
    Report({.motion = {.type = type, .state = SDL_BUTTON_LMASK, .x = x, .y = y}});
  else
    Report({.button = {.type = type, .button = SDL_BUTTON_LEFT, .x = x, .y = y}});
}

struct Player final : Component {
  std::vector<Touch> touches;
  bool back = false;
  int presses = 0;
  int width = 0;
  double away = 0, firstFrameBack = 0;
  std::thread system;

  Routine Play() {
    co_await NextFrame();
    ReportMouse(SDL_MOUSEBUTTONDOWN, 100, 200);
    ReportMouse(SDL_MOUSEMOTION, 130, 200);
    ReportMouse(SDL_MOUSEBUTTONUP, 130, 200);
    for (int i = 0; i < 5; i++) {
      co_await NextFrame();
      touches.insert(touches.end(), Input::Touches().begin(), Input::Touches().end());
    }

    Report({.key = {.type = SDL_KEYDOWN, .keysym = {.sym = SDLK_ESCAPE}}});
    co_await NextFrame();
    back = Input::BackPressed();
    for (std::uint8_t repeat : {0, 1, 1}) {
      Report({.key = {.type = SDL_KEYDOWN, .repeat = repeat, .keysym = {.sym = SDLK_c}}});
      co_await NextFrame();
      presses += Input::KeyPressed("C");
    }

    SDL_SetWindowSize(SDL_GetWindowFromID(1), 300, 600);
    co_await NextFrame();
    co_await NextFrame();
    width = Device::ScreenWidth();

    // Hidden by the player for a while; no frame may come meanwhile.
    double before = Time::Real();
    ReportWindow(SDL_WINDOWEVENT_MINIMIZED);
    system = std::thread([] {
      std::this_thread::sleep_for(std::chrono::milliseconds(400));
      ReportWindow(SDL_WINDOWEVENT_RESTORED);
    });
    co_await NextFrame();
    firstFrameBack = Time::RealDelta();
    away = Time::Real() - before;
    Report({.type = SDL_QUIT});
  }
};
const Register<Player> type;

TEST(Loop, PassesOnWhatTheSystemReports) {
  setenv("SDL_VIDEODRIVER", "dummy", 1);
  Engine engine({.window = true, .width = 360, .height = 640});
  std::string heard;
  auto player = NewObject("player")->Add<Player>();
  Device::OnPause().Add({*player, [&](bool paused) { heard += paused ? "away " : "back "; }});
  player->StartRoutine(player->Play());
  Time::SetTargetFrameRate(30);
  auto start = std::chrono::steady_clock::now();
  engine.Run();
  std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
  player->system.join();
  unsetenv("SDL_VIDEODRIVER");

  ASSERT_EQ(player->touches.size(), 2u) << "the mouse is one touch";
  EXPECT_EQ(player->touches[0].phase, TouchPhase::BEGAN);
  EXPECT_EQ(player->touches[0].pixel, Vec2(100, 200));
  EXPECT_EQ(player->touches[1].phase, TouchPhase::ENDED);
  EXPECT_EQ(player->touches[1].movement, Vec2(30, 0));
  EXPECT_TRUE(player->back);
  EXPECT_EQ(player->presses, 1) << "a key that is held went down once";
  EXPECT_EQ(player->width, 300);
  EXPECT_EQ(heard, "away back ");
  EXPECT_GE(player->away, 0.35);
  EXPECT_LT(player->firstFrameBack, 0.1f) << "the time away counts as play";
  EXPECT_GE(took.count(), 0.4 + double(Time::Frame() - 2) / 30 * 0.95) << "faster than asked for";
}

// The display of this driver is 1024 by 768.
TEST(Loop, AWindowTooLargeForTheDisplayIsMadeSmallerInItsShape) {
  setenv("SDL_VIDEODRIVER", "dummy", 1);
  Engine engine({.window = true, .width = 720, .height = 1280});
  ASSERT_TRUE(Screen::Get().Open());
  unsetenv("SDL_VIDEODRIVER");
  EXPECT_LE(engine.screenHeight, 768);
  EXPECT_GT(engine.screenHeight, 600);
  EXPECT_NEAR(float(engine.screenHeight) / float(engine.screenWidth), 16 / 9.0f, 0.01f);
}

}  // namespace
