// Something that waits above a column to drop in: a brick that left a bubble, or a balloon that was not
// popped. It is made by a brick, rises to the column that the board chooses, waits in the column's queue and
// becomes a brick when there is room. The board owns it and runs its clock; the effect that shows it follows
// `phase` and `lerp`.
#pragma once

#include "engine/Math.h"
#include "engine/Ref.h"

class SceneObject;

class GameRiseAndDrop final : public Tracked {
 public:
  GameRiseAndDrop(int color, bool isBubble, bool isDoubleBubble, bool isBalloon)
      : color(color), isBubble(isBubble), isDoubleBubble(isDoubleBubble), isBalloon(isBalloon) {}

  int color;  // one decimal digit for each layer of the brick it becomes
  bool isBubble, isDoubleBubble, isBalloon;
  // What lay over the popped bubble goes with the last brick that leaves it.
  bool isChain = false;
  bool isIce = false, isIceDouble = false, isIceTriple = false;
  bool isWood = false, isWoodFull = false;
  bool isColourChanger = false;

  bool isReadyToDrop = false;  // it has arrived above its column

  enum class Phase { WAITING, RISING, ARRIVED };
  Phase phase = Phase::WAITING;
  float delay = 0.25f;  // seconds until its column is chosen; it sinks meanwhile. A balloon does not wait.
  float lerp = 0;       // 0 to 1 while RISING
  float speed = 0;      // of lerp, per second
  float scale = 1;      // 0.4 for a new bubble of a bubble machine: it grows on its way
  int column = -1;      // known from RISING on
  Vec2 from, to;        // on the screen, for a board at rest

  Ref<SceneObject> rt;  // its picture, made and kept by the look
};
