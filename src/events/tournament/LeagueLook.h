// Dresses a window of the star tournament in the colours of the player's league. Its file names the images of
// each kind that it has.
#pragma once

#include "engine/Scene.h"

class FxLanguage;
class Image;

class LeagueLook final : public Component {
 public:
  void Show();
  void Bind(Fields& f) override;

 private:
  Ref<FxLanguage> leagueName;
  std::vector<Ref<Image>> trophies, trophyBases, nameTags, panels, playerInfoPanels, fillBars;
  std::vector<Ref<SceneObject>> positions;  // one for each league, of which the player's is shown
};
