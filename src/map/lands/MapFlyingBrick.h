// One of the bricks that leave the box of a won level: it waits its turn, and leaps into the basket of the
// level's monument. It destroys its element there.
#pragma once

#include "fx/Effect.h"

class MapLevel;
class MapMonument;

class MapFlyingBrick final : public Effect {
 public:
  static constexpr int InABox = 7;

  void Init(MapLevel& node, int index);  // from 1; the last one leaves first

  void OnUpdate() override;

 private:
  void Fly();
  void Land();

  Ref<MapLevel> level;
  Ref<MapMonument> mapMonument;
  Vec2 pI, pF;
  float lerp = 0, delay = 0;
  float h = 0, dir = 1, a = 0;  // height of the leap, way of turning, angle at the start
  bool changeParent = true;
};
