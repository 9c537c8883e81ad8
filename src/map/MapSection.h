// One land of the map: its 15 levels on their places, three monuments that the won levels build, the faces of
// friends, and at its upper end a door before a sky that hides what comes next. The map makes and destroys it
// as it scrolls.
#pragma once

#include <memory>

#include "engine/Scene.h"
#include "engine/Sprite.h"

class FxMoveOutMapSkyAndDoor;
class MapLevel;
class MapMonument;
struct Section;
struct UserProfile;

class MapSection final : public Component {
 public:
  void Init(Section& section);
  void OpenDoor();                                                                     // the door was tapped
  void CreateFriendOnDoor(const std::shared_ptr<UserProfile>& profile, int position);  // 1 to 5
  SpriteRef GetBackgroundSprite() const { return background; }  // behind the boards of this land

  Section* section = nullptr;  // owns no object; it outlives the map scene
  Ref<FxMoveOutMapSkyAndDoor> skyMoveInOut;
  Ref<SceneObject> doorRt, chestT;
  std::vector<Ref<MapMonument>> monument;

  void Bind(Fields& f) override;

 private:
  void PlaceLevels();
  void PlaceFriends();
  bool KeepsItsSky() const;

  std::vector<Ref<SceneObject>> spots;
  SpriteRef background;
};
