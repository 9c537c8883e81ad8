// A newly won card: it rises out of its monument's chest, turns face up, and flies to the album's button. It
// lives under the map's interface, and destroys its element when it arrives.
#pragma once

#include "fx/Effect.h"

class FxLanguage;

class PlokpediaMapFlyingCard final : public Effect {
 public:
  void Open(int cardId);

  void Bind(Fields& f) override;

 private:
  Routine Fly();
  Routine Rise();
  Routine TurnOver();
  Routine FlyToTheAlbum();

  Ref<SceneObject> frontRt, backRt, monumentT;
  Ref<FxLanguage> nameTx;
  float dir = 1;  // the way it tilts while it turns
};
