// The small motions that keep a land alive: a blinking base, the sky that makes way, sparks, the gleam on a
// star. None of them changes the game.
#pragma once

#include "fx/Effect.h"

// Flashes behind its siblings for two thirds of a second; its element is inactive otherwise.
class FxMapLevelBaseBlink final : public Effect {
 public:
  void Init(float delay = 0);

  void OnStart() override;
  void OnUpdate() override;

 private:
  float timer = 0, delay = 0;
};

// On the sky over a closed land: it dips, rises out of sight with the land's door, and destroys both.
class FxMoveOutMapSkyAndDoor final : public Effect {
 public:
  void AddDoor(Ref<SceneObject> door);
  void Close(float delay = 0);
  void Remove();  // both, at once

  void OnCreate() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  Ref<SceneObject> doorRt;
  float radiusY = 10, lerp = 0, delay = 0;
  Vec2 positionI, positionDoorI;
};

// Twinkles here and there around its place, for ever. A monument's goes with its element after 5 to 8 s.
class FxSpark final : public Effect {
 public:
  void InitForMonument();

  void OnCreate() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  void NewSparkle();

  Vec2 origin;
  float radiusMax = 0.25f, sizeMin = 0.1f, sizeMax = 0.8f;
  float pause = 0, lerp = 0, angle = 0, size = 0, timer = -1;
  bool monument = false;
};

// A gleam runs over a star every few seconds.
class FxStarShine final : public Effect {
 public:
  void OnCreate() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  float timer = 0, delay = 1, speed = 20;  // frames a second
};
