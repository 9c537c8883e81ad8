// The undo as it is seen. It follows the board's UndoRun (BoardFlights.h), which takes the throw back.
#pragma once

#include "board/BoardFlights.h"
#include "fx/Effect.h"

// The undo at work: stripes, an icon, the board shakes ever harder until it is restored, then calms down.
class FxUndo final : public Effect {
 public:
  void Init(UndoRun& undo);
  void OnUpdate() override;
  void OnDestroy() override;

 private:
  void Rest();
  Ref<UndoRun> undo;
  Ref<SceneObject> undoRt, background;
  Vec2 boardAt, backgroundAt;
  bool musicPaused = false, calming = false;
};

// One of the stripes that flicker over the screen meanwhile. Destroys its element.
class FxUndoStripe final : public Effect {
 public:
  void OnStart() override;
  void OnUpdate() override;

 private:
  void Next();
  float sizeI = 0, sizeF = 0, pyI = 0, pyF = 0, timer = 0.1f, lerp = 0, speed = 0;
};
