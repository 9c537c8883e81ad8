// A level on the map: its number, its stars, and a box of bricks until it is won. A tap opens its panel.
// After a win it shows what that brought: the bricks go to its monument, the new stars appear, and the map
// goes on with its pointer.
#pragma once

#include <memory>

#include "engine/Scene.h"

class FxMapLevelBaseBlink;
class Image;
class MapMonument;
struct Level;

class MapLevel final : public Component {
 public:
  void Init(const std::shared_ptr<Level>& level, int index);  // 0 to 14 in its section
  void OnClick();
  void EmptyBox();
  void ShowStars();
  void AnimateLevelBase();  // the pointer stands here: from now on it takes taps
  void CreateHalo();
  void BounceBox();
  bool ShowsAllStars() const { return star.back()->ActiveSelf(); }

  std::shared_ptr<Level> level;
  Ref<MapMonument> mapMonument;  // the one that it builds
  Ref<SceneObject> boxRt;
  Ref<FxMapLevelBaseBlink> baseBlink;
  bool levelHasBeenCompleted = false;  // won, or reached
  int friends = 0;                     // faces beside it

  void Bind(Fields& f) override;

 private:
  void ShowNumber();
  void ShowBase(bool threeStars);
  Routine EmptyBoxCR();
  Routine ShowStarsCR();
  bool ChestIsFull() const;  // its monument's
  void HandOver();           // to the pointer, once a full chest is emptied

  Ref<SceneObject> baseRt, boxFrontRt;
  Ref<Image> baseIm;
  std::vector<Ref<SceneObject>> star;
  bool justWon = false;  // for the first time: its box is still to be emptied
  int newStars = 0;      // won in the level just played, and still to be shown
};
