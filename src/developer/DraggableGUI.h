// A developer's window: it lies over the game, can be dragged, comes to the top when touched, and opens
// beside the others. Its look is content/Developer/Window.xml, a column to which each window's own file adds
// its rows; DrawContent fills them in every frame. For players there are none. Measures are pixels from the
// upper left.
#pragma once

#include <functional>

#include "engine/Input.h"
#include "engine/Sprite.h"

class CanvasGroup;

class DraggableGUI : public Component, public PointerHandler {
 public:
  struct DraggableLayout {
    float wNorm = 0.25f, hNorm = 0.65f;  // shares of the screen; a window with fewer rows is shown shorter
    float xOffset = 15, yOffset = 50;
    float dragBuffer = 25;      // so much of it always stays on the screen
    float titleScale = 1.25f;   // times the size of a label's letters
    float toggleSize = 0.025f;  // share of the screen's width
    void Bind(Fields& f);
  };
  struct Skin {
    SpriteRef toggleOn, toggleOff;  // none: a plain button, with an "x" while on
    void Bind(Fields& f);
  };
  using ToggleCallback = std::function<bool(int index, bool state)>;  // answers the state that is to hold

  // Opens the window of that name: a living one, else a new one from content/Developer. False: there is none.
  static bool FindAndEnable(std::string_view objName);
  void Close();

  virtual void Init();  // at every opening
  void BlockDrag(bool block);
  void BeginDrag(Vec2 pointer);
  void PutOnTop();
  void CheckForCollisions();
  Area GetRect(float ww);  // `ww`: so much more of it stays on the screen at the left edge

  int Depth() const { return depth; }  // the smallest is on top
  float Width() const;                 // inside the margins

  bool WantsDrag() const override { return true; }
  bool WantsClick() const override { return false; }
  void OnPress(const Touch&) override { PutOnTop(); }
  void OnDragBegin(const Touch& touch) override;
  void OnDrag(const Touch& touch) override;
  void OnDragEnd(const Touch&) override { BlockDrag(false); }

  void OnCreate() override;
  void OnEnable() override;
  void OnUpdate() override;
  void OnDestroy() override;
  void Bind(Fields& f) override;

  std::string title = "DRAGGABLE GUI";
  DraggableLayout layout;
  Skin skin;
  int fontSize = 32;  // of a tick, on a screen 800 pixels wide
  Vec2 offset;        // from the layout's place

 protected:
  virtual void DrawTitle();
  virtual void DrawContent();
  void EnableControls(bool enable);

  // For DrawContent: each shows a row below those of the window's file, for this frame.
  bool DrawToggle(bool state, const std::string& title, float fixedWidth = 0, int index = 0,
                  const ToggleCallback& callback = {}, bool addHorizontal = true);
  void DrawTick(bool state);

 private:
  Ref<SceneObject> NextDrawnRow(const std::string& name);
  void Draw();
  void Place();

  Ref<CanvasGroup> controls;  // may be none
  std::vector<Ref<SceneObject>> drawnRows;
  std::size_t rowsOfThisFrame = 0;
  Area currentRect;
  Vec2 lastPos;
  int depth = 0;
  bool firstOpen = true, isDragging = false;
  bool isBlocked = false;  // no drag begins until the fingers that are down have lifted
};
