// Fingers, keys and what they hit. On a desktop the mouse is exactly one touch and Escape is the back key.
#pragma once

#include <string>
#include <vector>

#include "engine/Component.h"

enum class TouchPhase { BEGAN, MOVED, STATIONARY, ENDED, CANCELED };

struct Touch {
  int id = 0;
  TouchPhase phase = TouchPhase::BEGAN;
  Vec2 pixel;     // from the upper left
  Vec2 movement;  // in pixels since the last frame; y grows upwards
  Vec2 world;
};

namespace Input {
const std::vector<Touch>& Touches();  // of this frame
bool BackPressed();                   // in this frame
Vec2 ToWorld(Vec2 pixel);
Vec2 ToPixel(Vec2 world);

struct Hit {
  Ref<SceneObject> object;
};
// Everything that would catch a tap there, topmost first.
std::vector<Hit> RaycastAll(Vec2 world);

// Puts a touch, a key or typed text into the next frame, as tests and tools do.
void Press(Vec2 world, int finger = 0);
void MoveTo(Vec2 world, int finger = 0);
void Release(int finger = 0);
void CancelTouches();  // the system took them away, as when the window is hidden: no clicks come of them
void PressKey(std::string_view key);  // "Escape"
void Type(std::string_view text);
}  // namespace Input

// A component that takes taps derives from this too. The topmost graphic that catches taps is found first;
// the press then belongs to the nearest object at or above it that has a handler.
class PointerHandler {
 public:
  virtual ~PointerHandler() = default;
  virtual void OnPress(const Touch&) {}
  virtual void OnRelease(const Touch&) {}
  virtual void OnClick(const Touch&) {}  // released over the object it was pressed on, without a drag
  // A drag goes to the nearest handler above that wants it; a button in a list loses its click by it.
  virtual bool WantsDrag() const { return false; }
  virtual bool WantsClick() const { return true; }
  virtual void OnDragBegin(const Touch&) {}
  virtual void OnDrag(const Touch&) {}
  virtual void OnDragEnd(const Touch&) {}
};
