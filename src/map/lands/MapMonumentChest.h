// The basket on a building site: closed while its first level lies ahead, then fuller with each level won,
// with a counter of the five. Its monument owns it.
#pragma once

#include "engine/Scene.h"

class FxBounce;
class Image;

class MapMonumentChest final : public Component {
 public:
  void ShowClosed();
  void ShowOpen(int parts, bool bounce);
  void Hide() { Owner()->SetActive(false); }
  void Bounce();

  bool chestOnTheRight = true;

  void OnCreate() override;
  void Bind(Fields& f) override;

 private:
  Ref<Image> chestIm, chestPartsIm;
  Ref<SceneObject> chestCounter;
  Ref<FxBounce> fxBounce;
};
