// One form of the play button before a level. It shows what the level costs, or, to a player without lives,
// the life that it sells and its price.
#pragma once

#include "engine/Scene.h"

class FxLanguage;
class Image;
struct LivesToPlay;

class TabLevelInfoPlayButton final : public Component {
 public:
  void Init(const LivesToPlay& lives);
  void Bind(Fields& f) override;

 private:
  Ref<FxLanguage> energyCostTx, coinCostTx;
  Ref<Image> energyIcon;
  Ref<SceneObject> showOriginalOnly, showSingleLifeOnly;
};
