// Moves a list under one finger: it follows with a little lag, slides on when it is let go, and gives way a
// little at its ends. It stands on the visible area, the table; what moves is the container, with all its
// rows. Positions are the container's anchored positions along the axis, fingers move in pixels.
#pragma once

#include "engine/Callback.h"
#include "engine/Input.h"
#include "engine/Scene.h"

class DragContainer : public Component, public PointerHandler {
 public:
  float Position() const;
  float NormalizedPosition() const;  // 0 where there is nothing to scroll
  float LimitSize() const { return limitMax; }

  void OnDown() { dragging = true; }  // a finger went down on the table or on something in it
  bool isClick() const { return dragDistance < ClickDistance; }  // the present touch has hardly moved
  bool isMoving() const { return _isMoving; }
  void Reset();   // back to the start
  void Resize();  // after the content has changed: new limits
  void ClampContainer();
  void MoveToLimit();  // to the lower limit; only a vertical one
  void SnapToBottom();
  void SetContainer(Ref<SceneObject> container) { containerRt = container; }

  Event<> m_onDrag;  // after every move

  // A drag takes the tap from the buttons in the list.
  bool WantsDrag() const override { return true; }
  bool WantsClick() const override { return false; }

  void OnCreate() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 protected:
  float limitMax = 0, limitMin = 0;
  void MoveTo(float position);

 private:
  static constexpr float ClickDistance = 0.02f;  // inches
  static constexpr float Give = 0.4f;            // units beyond a limit at most

  void ReadFinger();
  void FollowFinger(float dt);
  void SlideOn(float dt);
  float Along(const Vec2& v) const { return vertical ? v.y : v.x; }
  float& Along(Vec2& v) const { return vertical ? v.y : v.x; }

  bool vertical = true;
  Ref<SceneObject> containerRt, tableRt;
  Vec2 measured;               // the table, when the limits were worked out; none yet: 0
  float dragDistance = 0;      // of the present touch, in inches
  Vec2 mousePositionDistance;  // the finger's last movement
  Vec2 inertia;                // its smoothed speed, in pixels a frame
  Vec2 dynamicDragDistance;    // what the container has not followed yet
  Vec2 speed;                  // of this frame
  float angleOffLimit = 0;     // how far it is stretched beyond a limit, in degrees
  float offset = 0;            // the same in units
  bool dragging = false, touching = false, _isMoving = false;
};

// With a jump to the player's place in a tournament's list.
class DragContainerTournament final : public DragContainer {
 public:
  void AnimScrollToPlayer(int playerPosition);
  void Bind(Fields& f) override;
};
