// The scrolling area of Widgets.h: follows the finger, glides on, springs back at its ends.
#include "engine/Time.h"
#include "engine/Widgets.h"

static const Register<ScrollArea> scrollArea;

namespace {
constexpr float Slowest = 0.02f;  // units a second; below it rests
constexpr float SpringBack = 12;  // share of the way to the end that is made good, a second
constexpr float Smoothing = 15;   // how quickly the speed follows the finger, a second

// Beyond the ends the content follows the finger less and less, by half the area's length at most.
float Elastic(float offset, float most, float length) {
  float beyond = offset < 0 ? offset : std::max(0.0f, offset - most);
  if (beyond == 0 || length <= 0) return offset;
  float shown = length / 2 * (1 - 1 / (std::abs(beyond) / length + 1));
  return offset < 0 ? -shown : most + shown;
}
}  // namespace

void ScrollArea::Bind(Fields& f) {
  f("content", content)("horizontal", horizontal)("vertical", vertical)("inertia", inertia);
}

// The content hangs at its upper left corner, so that it may grow without moving.
void ScrollArea::Hang() {
  if (!content) content = Owner()->Child(0);
  if (!content || content == hung) return;
  hung = content;
  content->pivot = {0, 1};
  if (content->anchorMin.x == content->anchorMax.x) content->anchorMin.x = content->anchorMax.x = 0;
  if (content->anchorMin.y == content->anchorMax.y) content->anchorMin.y = content->anchorMax.y = 1;
  content->position = {0, 0};
}

void ScrollArea::OnCreate() { Hang(); }

Vec2 ScrollArea::Most() const {
  if (!content) return {};
  Vec2 room = content->ActualSize() * content->scale - Owner()->ActualSize();
  return {horizontal ? std::max(room.x, 0.0f) : 0, vertical ? std::max(room.y, 0.0f) : 0};
}

Vec2 ScrollArea::Offset() const { return content ? Vec2(-content->position.x, content->position.y) : Vec2(); }

void ScrollArea::SetOffset(Vec2 to) {
  Hang();
  if (content) content->position = {-to.x, to.y};
}

void ScrollArea::Stop() { velocity = {}; }

void ScrollArea::OnPress(const Touch&) { Stop(); }

void ScrollArea::OnDragBegin(const Touch& touch) {
  dragging = true;
  grabbed = Owner()->WorldToLocal(touch.world);
  grabbedOffset = last = Offset();
}

void ScrollArea::OnDrag(const Touch& touch) {
  Vec2 way = Owner()->WorldToLocal(touch.world) - grabbed, most = Most(), size = Owner()->ActualSize();
  Vec2 to = grabbedOffset;
  if (horizontal) to.x = Elastic(to.x - way.x, most.x, size.x);
  if (vertical) to.y = Elastic(to.y + way.y, most.y, size.y);
  SetOffset(to);
}

void ScrollArea::OnDragEnd(const Touch&) { dragging = false; }
void ScrollArea::OnDisable() { dragging = false, velocity = {}; }

void ScrollArea::OnUpdate() {
  Hang();
  float dt = Time::RealDelta();
  if (!content || dt <= 0) return;
  Vec2 now = Offset();
  if (dragging) {
    // Measured here, so that a finger that rests before it lets go throws nothing.
    velocity = Lerp(velocity, (now - last) / dt, std::min(Smoothing * dt, 1.0f));
  } else {
    Vec2 most = Most();
    auto go = [&](float& at, float& speed, float end) {
      float within = std::clamp(at, 0.0f, end);
      if (at != within) {
        speed = 0;
        at = std::abs(at - within) < 0.002f ? within : Lerp(at, within, 1 - std::exp(-SpringBack * dt));
      } else if (speed != 0) {
        at += speed * dt;
        speed *= std::pow(std::max(inertia, 0.0f), dt);
        if (std::abs(speed) < Slowest) speed = 0;
      }
    };
    Vec2 to = now;
    if (horizontal) go(to.x, velocity.x, most.x);
    if (vertical) go(to.y, velocity.y, most.y);
    if (to != now) SetOffset(now = to);
  }
  last = now;
}
