// The mascot beside the next bricks: its eyes follow each thrown brick, and it leans after it. There is only
// one mascot, so it ducks away while the guide speaks or the win is celebrated. Only reads the board.
#pragma once

#include "engine/Component.h"

class Onlooker final : public Component {
 public:
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  Ref<SceneObject> body, pupils;
  Vec2 throwSeen;      // the direction of the latest thrown brick
  float interest = 0;  // seconds until it looks ahead again
  Vec2 gaze;           // at most 1 long
  float presence = 0;
};
