// One land of the map: its 15 levels on their places, three monuments that grow with the levels won, and at
// its upper end a door before clouds that hide what comes next.
#pragma once

#include <memory>

#include "engine/Scene.h"
#include "engine/Sprite.h"

class Image;
struct Section;

class MapSection final : public Component {
 public:
  void Init(Section& section);
  void OpenDoor();                                              // the door was tapped
  void OpenSky();                                               // door and clouds move away for good
  void ShowMonuments();                                         // as far as the levels won have built them
  SpriteRef GetBackgroundSprite() const { return background; }  // behind the boards of this land

  Ref<SceneObject> doorRt;

  void Bind(Fields& f) override;

 private:
  void RemoveSky();

  Section* section = nullptr;  // owns no object; it outlives the map scene
  Ref<SceneObject> sky, levelPrefab;
  std::vector<Ref<SceneObject>> spots;
  std::vector<Ref<Image>> monument;
  SpriteRef background;
};
