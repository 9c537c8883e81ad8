#include "shell/DragContainer.h"

#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Time.h"

static const Register<DragContainer> type;
static const Register<DragContainerTournament> tournamentType;

namespace {

constexpr float UsualDotsPerInch = 96;  // where the screen doesn't tell
constexpr float FastestFlick = 100;     // pixels a frame

float UnitsPerPixel() { return Engine::Get().ViewSize().y / float(std::max(1, Device::ScreenHeight())); }

// Whether what a finger would hit lies on the table.
bool Lies(Vec2 place, const Ref<SceneObject>& table) {
  auto hits = Input::RaycastAll(place);
  for (auto object = hits.empty() ? Ref<SceneObject>() : hits.front().object; object;
       object = object->Parent())
    if (object == table) return true;
  return false;
}

}  // namespace

void DragContainer::Bind(Fields& f) {
  f("vertical", vertical)("containerRt", containerRt)("tableRt", tableRt)("limitMax", limitMax)("limitMin",
                                                                                                limitMin);
  f("OnDown", &DragContainer::OnDown);
}

void DragContainer::OnCreate() {
  if (!tableRt) tableRt = Owner();
}

// ---- Where it is

float DragContainer::Position() const { return containerRt ? Along(containerRt->position) : 0; }
float DragContainer::NormalizedPosition() const { return limitMax != 0 ? Position() / limitMax : 0; }

void DragContainer::MoveTo(float position) {
  if (!containerRt) return;
  containerRt->position = vertical ? Vec2(0, position) : Vec2(position, 0);
}

void DragContainer::Reset() {
  dragging = false;
  inertia = {};
  dragDistance = 0;
  MoveTo(0);
}

void DragContainer::MoveToLimit() {
  if (vertical) MoveTo(limitMin);
}
void DragContainer::SnapToBottom() {
  if (containerRt) containerRt->position.y = limitMax;
}

void DragContainer::ClampContainer() {
  const float to = Position() + Along(speed) * UnitsPerPixel();
  MoveTo(std::clamp(to, limitMin - offset, std::max(limitMin, limitMax) - offset));
}

void DragContainer::Resize() {
  if (!containerRt) return;
  if (!tableRt) tableRt = Owner();
  measured = tableRt->ActualSize();
  const Vec2 content = containerRt->ActualSize();
  if (!vertical) {
    limitMin = -std::max(0.0f, content.x - tableRt->ActualSize().x);
  } else {
    float height = tableRt->ActualSize().y;
    if (height <= 0) height = Engine::Get().ViewSize().y - 0.2f;
    const float hidden = std::max(0.0f, content.y - height);
    if (containerRt->pivot.y >= 0.5f)
      limitMax = hidden;  // it hangs from the top
    else
      limitMin = -hidden;
  }
  ClampContainer();
}

// ---- Each frame

void DragContainer::OnUpdate() {
  if (!containerRt) return;
  if (measured != Vec2() && measured != tableRt->ActualSize()) Resize();  // the game's window has changed
  const float dt = Time::RealDelta();
  ReadFinger();
  speed = {};
  if (touching)
    FollowFinger(dt);
  else
    SlideOn(dt);
  _isMoving = speed != Vec2() || angleOffLimit != 0;
  if (!_isMoving) return;
  ClampContainer();
  m_onDrag();
}

void DragContainer::ReadFinger() {
  auto& touches = Input::Touches();
  if (touches.size() != 1) {
    dynamicDragDistance = {};
    dragging = touching = false;
    dragDistance = 0;
    return;
  }
  const Touch& touch = touches.front();
  if (touch.phase == TouchPhase::BEGAN && Lies(touch.world, tableRt)) OnDown();
  if (!dragging || (touch.phase != TouchPhase::MOVED && touch.phase != TouchPhase::STATIONARY)) return;
  mousePositionDistance = touch.movement;
  inertia = (inertia * 2 + mousePositionDistance) / 3;
  if (float length = inertia.Length(); length > FastestFlick) inertia = inertia * (FastestFlick / length);
  touching = true;
  const float dpi = Device::DotsPerInch();
  dragDistance += mousePositionDistance.Length() / (dpi > 0 ? dpi : UsualDotsPerInch);
}

void DragContainer::FollowFinger(float dt) {
  dynamicDragDistance += mousePositionDistance;
  speed = dynamicDragDistance;
  if (speed.Length() > 1) speed = speed * std::min(1.0f, 20 * dt);
  dynamicDragDistance -= speed;
  angleOffLimit = std::clamp(angleOffLimit - 0.25f * Along(mousePositionDistance), -90.0f, 90.0f);
  offset = Sin(angleOffLimit) * Give;
}

void DragContainer::SlideOn(float dt) {
  if (angleOffLimit != 0) {
    angleOffLimit -= angleOffLimit * std::min(1.0f, 10 * dt);
    if (std::abs(angleOffLimit) < 0.01f) angleOffLimit = 0;
    offset = Sin(angleOffLimit) * Give;
  }
  if (inertia == Vec2()) return;
  inertia -= inertia * (dt * 2);
  if (inertia.Length() < 0.1f) inertia = {};
  speed = inertia;
  // It runs into an end and stretches it.
  float& pushed = Along(inertia);
  if (Along(speed) < 0 && Position() <= limitMin)
    angleOffLimit = std::max(angleOffLimit, -std::exchange(pushed, 0));
  else if (Along(speed) > 0 && Position() >= limitMax)
    angleOffLimit = std::min(angleOffLimit, -std::exchange(pushed, 0));
}

// ---- Of tournaments

void DragContainerTournament::Bind(Fields& f) {
  DragContainer::Bind(f);
  f("AnimScrollToPlayer", &DragContainerTournament::AnimScrollToPlayer);
}

// The places of the rows in the tournament's table.
void DragContainerTournament::AnimScrollToPlayer(int playerPosition) {
  constexpr float RowHeight = 1.00162f, FirstHidden = 3.944804f, Margin = 0.82127f;
  constexpr int Hidden = 8, Last = 36;
  limitMax -= Margin;
  if (playerPosition < Hidden) return;
  MoveTo(playerPosition < Last ? float(playerPosition - Hidden) * RowHeight + FirstHidden : limitMax);
  m_onDrag();
}
