// One lane in the list of starters: a racer who is ready, or a cover that waits for one.
#pragma once

#include "engine/Component.h"
#include "engine/Sprite.h"
#include "events/dash/DashLineUp.h"

class FxLanguage;
class Image;

class DashListItem final : public Component {
 public:
  void SetValues(const DashLineUp::Racer& racer, const CharacterAvatarData& avatar);
  bool Shows(const DashLineUp::Racer& racer) const { return racer.number == racerNumber; }
  void SetPlayerIdel(bool idle);
  void SetLane(int laneIndex);
  void Arrive(float delay);  // the racer hops into the row

  void Bind(Fields& f) override;

 private:
  Ref<Image> BGImage, itemBG, playerIcon;
  Ref<FxLanguage> name, country, lane;
  Ref<SceneObject> racerPanel, presetPanel;
  SpriteRef playerBG, userBG;  // of the player's own row, and of the others
  int racerNumber = 0;
};
