// What five levels build. Until they are won a basket collects their bricks before the monument's shadow;
// then it rises, and a small chest beside it counts the stars that it still waits for. Its picture is the
// figure of its card.
#pragma once

#include "engine/Scene.h"

class MapLevel;
class MapMonumentChest;
class MapMonumentStars;

class MapMonument final : public Component {
 public:
  // While the levels are set up; then Init shows what they came to.
  void AddPart() { parts++; }
  void AddStars(int count) { stars += count; }
  void Init(int positionOnSection);

  void AddPartToBuildUp();
  Routine Build();  // with light, dust and a shaking screen; ends when it stands
  void AddFlyingStar();
  void ShowMonument(bool build);
  void ShowMonumentStars();
  void blinkLevels();  // those that lack stars
  void OnClick();

  int monumentId = 0;  // on the whole map, from 0
  int parts = 0, stars = 0;
  std::vector<Ref<MapLevel>> levels;
  Ref<SceneObject> monumentOb;
  Ref<MapMonumentChest> mapMonumentChest;
  Ref<MapMonumentStars> mapMonumentStars;

  void Bind(Fields& f) override;

 private:
  void ShowPlan();
  Routine AfterBuilding(Ref<SceneObject> dust, bool explained);

  Ref<SceneObject> planOb;
};
