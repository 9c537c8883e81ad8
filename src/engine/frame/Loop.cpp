// The engine with a window: passes on what the system reports, and keeps the pace.
#include <SDL.h>

#include <chrono>
#include <thread>

#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "engine/drawing/Screen.h"
#include "engine/drawing/Stage.h"
#include "engine/input/InputState.h"

namespace {

using Steady = std::chrono::steady_clock;

constexpr int Mouse = 0;  // its finger number; real fingers count from 1

class SystemEvents {
 public:
  SystemEvents(Engine& engine, Screen& screen) : engine(engine), screen(screen) { TakeSize(); }

  void Handle(const SDL_Event& e) {
    switch (e.type) {
      case SDL_QUIT: return engine.Quit();
      case SDL_WINDOWEVENT: return HandleWindow(e.window.event);
      case SDL_RENDER_TARGETS_RESET: return Stage::Get().Uncovered();
      case SDL_MOUSEBUTTONDOWN:
        if (e.button.button == SDL_BUTTON_LEFT) Input::Press(FromWindow(e.button.x, e.button.y), Mouse);
        return;
      case SDL_MOUSEMOTION:
        if (e.motion.state & SDL_BUTTON_LMASK) Input::MoveTo(FromWindow(e.motion.x, e.motion.y), Mouse);
        return;
      case SDL_MOUSEBUTTONUP:
        if (e.button.button == SDL_BUTTON_LEFT) Input::Release(Mouse);
        return;
      case SDL_FINGERDOWN: return Input::Press(FromShare(e.tfinger), NumberOf(e.tfinger.fingerId));
      case SDL_FINGERMOTION: return Input::MoveTo(FromShare(e.tfinger), NumberOf(e.tfinger.fingerId));
      case SDL_FINGERUP: {
        int finger = NumberOf(e.tfinger.fingerId);
        Input::Release(finger);
        fingers[std::size_t(finger - 1)] = Nobody;
        return;
      }
      case SDL_TEXTINPUT: return Input::Type(e.text.text);
      case SDL_KEYDOWN: return HandleKey(e.key);
      default: return;
    }
  }

 private:
  static constexpr SDL_FingerID Nobody = -1;

  void HandleWindow(int what) {
    Stage::Get().Uncovered();  // systems differ in which of these events lose the picture
    switch (what) {
      case SDL_WINDOWEVENT_SIZE_CHANGED: return TakeSize();
      case SDL_WINDOWEVENT_HIDDEN:
      case SDL_WINDOWEVENT_MINIMIZED: return Device::Pause(true);
      case SDL_WINDOWEVENT_SHOWN:
      case SDL_WINDOWEVENT_RESTORED:
      case SDL_WINDOWEVENT_MAXIMIZED: return Device::Pause(false);
      default: return;
    }
  }

  void HandleKey(const SDL_KeyboardEvent& key) {
    if (key.keysym.sym == SDLK_v && key.keysym.mod & KMOD_CTRL) {
      if (char* text = SDL_GetClipboardText()) {
        Input::Type(text);
        SDL_free(text);
      }
      return;
    }
    // Held down, a key repeats only for editing.
    const bool edits = InputState::Get().focused && key.keysym.sym != SDLK_ESCAPE;
    if (!key.repeat || edits) Input::PressKey(SDL_GetKeyName(key.keysym.sym));
  }

  void TakeSize() {
    Vec2 size = screen.PixelSize();
    if (size.x < 1 || size.y < 1) return;  // minimised
    engine.screenWidth = int(size.x);
    engine.screenHeight = int(size.y);
  }

  // The mouse speaks of points of the window, which may hold several pixels each.
  Vec2 FromWindow(int x, int y) const {
    int width = 1, height = 1;
    SDL_GetWindowSize(screen.Window(), &width, &height);
    return Input::ToWorld({float(x) * float(engine.screenWidth) / float(std::max(width, 1)),
                           float(y) * float(engine.screenHeight) / float(std::max(height, 1))});
  }
  Vec2 FromShare(const SDL_TouchFingerEvent& f) const {
    return Input::ToWorld({f.x * float(engine.screenWidth), f.y * float(engine.screenHeight)});
  }

  int NumberOf(SDL_FingerID id) {
    auto it = std::find(fingers.begin(), fingers.end(), id);
    if (it == fingers.end()) it = std::find(fingers.begin(), fingers.end(), Nobody);
    if (it == fingers.end()) it = fingers.insert(it, id);
    *it = id;
    return int(it - fingers.begin()) + 1;
  }

  Engine& engine;
  Screen& screen;
  std::vector<SDL_FingerID> fingers;
};

}  // namespace

void Engine::Run() {
  // Each finger and the mouse come once, not also in the other's clothes.
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  auto& screen = Screen::Get();
  if (!screen.Open()) return;
  SDL_FlushEvent(SDL_WINDOWEVENT);  // the coming and going while the window was made
  SystemEvents events(*this, screen);

  auto last = Steady::now(), next = last;
  while (!quitting) {
    SDL_Event event;
    while (SDL_PollEvent(&event)) Guard("input", [&] { events.Handle(event); });
    if (Device::Paused()) {
      // Nothing runs while nobody looks; the time away counts for real time only.
      if (SDL_WaitEventTimeout(&event, 1000)) Guard("input", [&] { events.Handle(event); });
      auto now = Steady::now();
      clock.real += std::chrono::duration<double>(now - last).count();
      last = next = now;
      continue;
    }
    auto now = Steady::now();
    Frame(std::chrono::duration<double>(now - last).count());
    last = now;
    next = std::max(next + std::chrono::nanoseconds(1'000'000'000 / std::max(clock.targetFrameRate, 1)),
                    Steady::now());
    std::this_thread::sleep_until(next);
  }
}
