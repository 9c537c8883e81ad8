// A won star on its way to the button of the star tournament: it grows where it is, holds, and flies. It
// lives under the map's interface, and destroys its element when it lands.
#pragma once

#include "fx/Effect.h"

class FxStarMapMoveToTournament final : public Effect {
 public:
  void Init();

 private:
  Routine Fly();
};
