// A newly won star of a level pops up in its place, and sends copies of itself to whoever counts it: the
// chest of a built monument, and the button of the star tournament.
#pragma once

#include "fx/Effect.h"

class MapMonument;

// Removes itself; the star stays.
class FxStarMapShowUp final : public Effect {
 public:
  void Init(Ref<MapMonument> monument);

  void OnUpdate() override;

 private:
  Ref<SceneObject> CopyInto(Ref<SceneObject> parent) const;

  float lerp = 0, scale = 1.5f, angle = 120;
};

// The copy for the chest: it is counted when it lands. Destroys its element.
class FxStarMapMoveToMonumentChest final : public SafeFx {
 public:
  void Init(Ref<MapMonument> monument) { map_monument = monument; }

  void OnUpdate() override;

 private:
  void setup() override;

  Ref<MapMonument> map_monument;
  Vec2 pI, pF;
  float inc = 1, lerp = 0, aI = 0;
};
