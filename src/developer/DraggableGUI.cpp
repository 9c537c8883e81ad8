#include "developer/DraggableGUI.h"

#include "developer/DeveloperMode.h"
#include "engine/Engine.h"
#include "engine/Layout.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Text.h"
#include "engine/Widgets.h"
#include "framework/PerGame.h"

static const Register<DraggableGUI> type;

namespace {

constexpr float LabelFontSize = 0.28f;  // units, as in Developer/Label.xml

std::vector<Ref<DraggableGUI>> allWindows;  // open or closed, the topmost last
const PerGame renewed(allWindows);

Vec2 ScreenSize() { return {float(Engine::Get().screenWidth), float(Engine::Get().screenHeight)}; }
float UnitsPerPixel() { return Engine::Get().ViewSize().y / ScreenSize().y; }
std::string PathOf(std::string_view name) { return fmt::format("Developer/{}", name); }

Ref<DraggableGUI> FindOrMake(std::string_view name) {
  // One that was never active isn't among allWindows.
  for (auto& window : FindAll<DraggableGUI>(true))
    if (window->Owner()->name == name) return window;
  if (!Resources::Exists(PathOf(name))) return {};
  const auto original = LoadTemplate(PathOf(name));
  if (!original) return {};
  const auto window = Instantiate(original->Get<DraggableGUI>(), DeveloperMode::Desk());
  if (window) window->Owner()->name = name;
  return window;
}

}  // namespace

void DraggableGUI::DraggableLayout::Bind(Fields& f) {
  f("wNorm", wNorm)("hNorm", hNorm)("xOffset", xOffset)("yOffset", yOffset)("dragBuffer", dragBuffer);
  f("titleScale", titleScale)("toggleSize", toggleSize);
}

void DraggableGUI::Skin::Bind(Fields& f) { f("toggleOn", toggleOn)("toggleOff", toggleOff); }

void DraggableGUI::Bind(Fields& f) {
  f("title", title)("layout", layout)("skin", skin)("fontSize", fontSize);
  f("controls", controls)("Close", &DraggableGUI::Close);
}

// ---- Coming and going

bool DraggableGUI::FindAndEnable(std::string_view objName) {
  if (!DeveloperMode::IsOn() || objName.empty()) return false;
  auto windows = allWindows;
  std::erase_if(windows, [&](auto& window) { return window->Owner()->name != objName; });
  if (windows.empty())
    if (auto window = FindOrMake(objName)) windows.push_back(window);
  for (auto& window : windows) {
    window->Owner()->SetActive(true);
    window->PutOnTop();
  }
  return !windows.empty();
}

void DraggableGUI::Close() {
  BlockDrag(false);
  Owner()->SetActive(false);
}

void DraggableGUI::OnCreate() {
  if (!DeveloperMode::IsOn()) return Destroy(Owner());
  allWindows.emplace_back(*this);
}

void DraggableGUI::OnEnable() {
  Init();
  Draw();  // its first update comes a frame later
}

void DraggableGUI::OnDestroy() { std::erase(allWindows, Ref(*this)); }

void DraggableGUI::Init() {
  offset = {};
  if (std::exchange(firstOpen, false)) BlockDrag(true);
  CheckForCollisions();
  PutOnTop();
}

// ---- Its place

void DraggableGUI::CheckForCollisions() {
  constexpr int Passes = 20;
  constexpr float Step = 60;
  const Vec2 tooNear{layout.wNorm * ScreenSize().x * 0.75f, Step - 1};
  bool collided = true;
  for (int pass = 0; pass < Passes && std::exchange(collided, false); pass++)
    for (auto& other : allWindows) {
      const Vec2 way = other->offset - offset;
      if (other.Get() == this || std::abs(way.x) >= tooNear.x || std::abs(way.y) >= tooNear.y) continue;
      offset = other->offset + Vec2(Step, Step);
      collided = true;
    }
}

void DraggableGUI::PutOnTop() {
  std::erase(allWindows, Ref(*this));
  allWindows.emplace_back(*this);
  for (int place = 0; auto& window : allWindows) window->depth = -place++;
  Owner()->SetLast();
}

Area DraggableGUI::GetRect(float ww) {
  const Vec2 screen = ScreenSize(), size = screen * Vec2(layout.wNorm, layout.hNorm);
  const Vec2 wanted = Vec2(layout.xOffset, layout.yOffset) + offset;
  const float buffer = layout.dragBuffer;
  const Vec2 corner{std::min(std::max(wanted.x, ww + buffer - size.x), screen.x - buffer),
                    std::min(std::max(wanted.y, -buffer), screen.y - buffer)};
  offset += corner - wanted;
  return {corner, corner + size};
}

float DraggableGUI::Width() const {
  const Area& margins = Get<LayoutGroup>()->padding;
  return currentRect.Size().x - (margins.min.x + margins.max.x) / UnitsPerPixel();
}

void DraggableGUI::Place() {
  const auto rows = Get<LayoutGroup>();
  const Vec2 most = currentRect.Size() * UnitsPerPixel();
  rows->Rebuild();
  Owner()->size = {most.x, std::min(most.y, rows->ContentSize().y)};
  Owner()->SetWorldPosition(Input::ToWorld(currentRect.min));
}

// ---- Dragging

void DraggableGUI::BlockDrag(bool block) {
  if (std::exchange(isBlocked, block) && !block) isDragging = false;
}

void DraggableGUI::BeginDrag(Vec2 pointer) {
  isDragging = true;
  lastPos = pointer;
  PutOnTop();
  BlockDrag(true);
}

void DraggableGUI::OnDragBegin(const Touch& touch) {
  if (!isBlocked) BeginDrag(touch.pixel);
}

void DraggableGUI::OnDrag(const Touch& touch) {
  if (isDragging) offset += touch.pixel - std::exchange(lastPos, touch.pixel);
}

// ---- Drawing

void DraggableGUI::OnUpdate() {
  if (Input::Touches().empty()) BlockDrag(false);
  Draw();
}

void DraggableGUI::Draw() {
  currentRect = GetRect(0);
  rowsOfThisFrame = 0;
  DrawTitle();
  DrawContent();
  for (; drawnRows.size() > rowsOfThisFrame; drawnRows.pop_back()) Destroy(drawnRows.back());
  Place();
}

void DraggableGUI::DrawTitle() {
  const auto titleLabel = Owner()->Find("TitleBar/Title")->Get<Text>();
  titleLabel->text = fmt::format("<b>{}</b>", title);
  titleLabel->fontSize = layout.titleScale * LabelFontSize;
}

void DraggableGUI::DrawContent() { EnableControls(true); }

void DraggableGUI::EnableControls(bool enable) {
  if (!controls) return;
  controls->taps = enable;
  controls->alpha = enable ? 1 : 0.4f;
}

// The row that stood at this place in the last frame, so that a finger can rest on it.
Ref<SceneObject> DraggableGUI::NextDrawnRow(const std::string& name) {
  if (rowsOfThisFrame == drawnRows.size()) drawnRows.emplace_back();
  Ref<SceneObject>& row = drawnRows[rowsOfThisFrame++];
  if (row && row->name != name) Destroy(row);
  if (!row) row = Instantiate(LoadTemplate(PathOf(name)), Owner());
  row->SetLast();
  return row;
}

bool DraggableGUI::DrawToggle(bool state, const std::string& title, float fixedWidth, int index,
                              const ToggleCallback& callback, bool addHorizontal) {
  const auto row = NextDrawnRow("Toggle"), box = row->Find("Box"), label = row->Find("Label");
  // The box is only on from a tap until here: the state is the caller's.
  if (std::exchange(box->Get<Toggle>()->on, false)) state = callback ? callback(index, !state) : !state;

  const float screenWidth = Engine::Get().ViewSize().x, side = layout.toggleSize * screenWidth;
  const SpriteRef style = state ? skin.toggleOn : skin.toggleOff;
  box->size = {side, side};
  box->Get<Image>()->overrideSprite = style;
  box->Find("Mark")->SetActive(state && !style);

  const auto line = row->Get<LayoutGroup>();
  line->kind = addHorizontal ? LayoutKind::ROW : LayoutKind::COLUMN;
  line->spacing = Vec2(side, side) * 0.2f;
  label->SetActive(!title.empty());
  label->Get<Text>()->text = title;
  label->size.x = fixedWidth > 0 ? fixedWidth * screenWidth : Width() * UnitsPerPixel() - 1.2f * side;
  return state;
}

void DraggableGUI::DrawTick(bool state) {
  const auto row = NextDrawnRow("Tick");
  const float size = std::round(float(fontSize) * ScreenSize().x / 800) * UnitsPerPixel();
  row->Find("Box")->size = {size, size};
  row->Find("Mark")->SetActive(state);
}
