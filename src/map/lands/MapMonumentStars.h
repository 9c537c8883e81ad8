// The small chest beside a built monument, with the number of stars that it still waits for. With the last
// one it glows, and the map waits for the tap that takes its coins and the monument's card.
#pragma once

#include "engine/Scene.h"

class FxBounceMapMonumentChest;
class Image;
class MapMonument;

class MapMonumentStars final : public Component {
 public:
  void ShowStarCounter(int stars);  // one that was emptied on an earlier day goes
  void OpenChest();
  void CloseChest();
  void AddNewStar();  // one has flown in
  bool IsFull() const;
  void HoldTheMap();  // until the player has emptied it; then the map goes on
  void OnClick();

  Ref<MapMonument> mapMonument;
  Ref<SceneObject> chestOb;

  void OnCreate() override;
  void OnStart() override;
  void Bind(Fields& f) override;

 private:
  void ShowReady(bool ready);
  Routine AskForATap();
  Routine Reward();

  Ref<SceneObject> haloOb, haloReadyOb, chestReadyOb;
  Ref<Image> chestIm, chestReadyIm, starsRemainingIm;
  Ref<FxBounceMapMonumentChest> bounceMapMonumentChest;
  bool holdsTheMap = false;
};
