// A level on the map: its number, its stars, and a box of bricks until it is won. A tap opens its panel.
#pragma once

#include <memory>

#include "engine/Scene.h"

class Image;
struct Level;

class MapLevel final : public Component {
 public:
  void Init(const std::shared_ptr<Level>& level);
  void OnClick();
  // What the level just played brought; then the map goes on with its pointer.
  void EmptyBox();
  void ShowStars();
  void AnimateLevelBase();  // the pointer stands here: from now on it takes taps
  void CreateHalo();

  bool levelHasBeenCompleted = false;  // won, or reached

  void Bind(Fields& f) override;

 private:
  void ShowNumber();
  void ShowBase(bool threeStars);
  Routine Celebrate(bool emptyBox);

  std::shared_ptr<Level> level;
  Ref<Image> baseIm, boxIm;
  Ref<SceneObject> numberRt;
  std::vector<Ref<SceneObject>> star;
  int newStars = 0;  // won in the level just played
};
