// Effects that others build on: a ray that shoots out and is swallowed by its far end, a small star that pops up and
// falls, and the short pop with which an element leaves.
#pragma once

#include "board/BoardTypes.h"
#include "fx/Effect.h"

class PlokBricksConfigurator;

// Grows from a point to its length, then shrinks into its end; there, if wanted, a burst of stars and rings. Its element
// is destroyed when the length is back to 0.
class FxBlasterRay final : public Effect {
 public:
  void Init(const PlokBricksConfigurator& configurator, float angle, float initialradio, float distance, float scale,
            float pause, float speed, bool withEndWave, BoosterSpawnType type);
  void OnUpdate() override;

 private:
  void EndBurst();

  const PlokBricksConfigurator* _configurator = nullptr;  // lives as long as the program
  Vec2 pF;
  float distance = 0, distanceLerp = 0, speed = 0, scale = 1, pause = 0;
  bool shrinking = false, withEndWave = true;
  Ref<SceneObject> parentCanvas;
};

// Starts by itself. Destroys its element when it has shrunk away or left the screen.
class FxFallStar final : public Effect {
 public:
  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;

 private:
  Vec2 v;
  float rotation = 0;
};

// Shrinks its element away, from above 90 degrees with a swelling first, and destroys it.
class FxDisappear final : public SafeFx {
 public:
  void Init(float angle = 65, float rotate = 0, float speed = 400, float delay = 0, float move = 0.2f);
  void OnUpdate() override;

 private:
  void setup() override;

  Vec2 scaleOriginal{1, 1};
  float scale = 1, angle = 65, rotate = 0, speed = 400, delay = 0, move = 0.2f;
};
