// What the fingers are doing: gathers what was reported since the last frame, keeps the touches, and hands
// presses, clicks and drags to the components under them. One per engine.
#pragma once

#include <string>
#include <vector>

#include "engine/Input.h"

class InputField;

class InputState {
 public:
  static InputState& Get();

  struct Report {
    enum class Kind { PRESS, MOVE, RELEASE, CANCEL, KEY, TEXT };
    Kind kind;
    int finger = 0;
    Vec2 pixel;
    std::string text;
  };
  std::vector<Report> reports;  // for the next frame

  std::vector<Touch> touches;
  std::vector<std::string> keys;  // pressed in this frame, outside input fields
  Ref<InputField> focused;

  void Frame();

 private:
  // What a finger has in its hand from press to release.
  struct Grip {
    int finger;
    Vec2 start;
    Ref<Component> pressed, draggable;
    bool dragging = false;
  };
  void Take(Report& report, std::vector<Report>& later);
  void TakeKey(const std::string& key);
  void Begin(const Touch& touch);
  void Move(const Touch& touch, Grip& grip);
  void End(const Touch& touch, Grip& grip);
  bool DraggedByAnother(const Grip& grip) const;

  std::vector<Grip> grips;
};
