// One lane in the list of starters: a racer who is ready, or a cover that waits for one.
#pragma once

#include "engine/Component.h"
#include "engine/Sprite.h"

class FxLanguage;
class Image;
struct CharacterAvatarData;
struct UserScore;

class DashListItem final : public Component {
 public:
  void SetValues(bool isUser, const UserScore& entry, const CharacterAvatarData& avatar);
  void SetPlayerIdel(bool idle);
  void SetLane(int laneIndex);
  void Arrive(float delay);  // the racer hops into the row

  void Bind(Fields& f) override;

 private:
  Ref<Image> BGImage, itemBG, playerIcon;
  Ref<FxLanguage> name, country, lane;
  Ref<SceneObject> racerPanel, presetPanel;
  SpriteRef playerBG, userBG;  // of the player's own row, and of the others
};
