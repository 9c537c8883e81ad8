// The small motions that keep the map alive: hops of chests and faces, sparks, shines, swings, a blinking base, the sky
// that makes way. The victory panel's stars are here too. None of them changes the game.
#pragma once

#include "fx/Effect.h"

// Ducks, hops twice and rests up to 5 s, again and again from Init to Reset.
class FxBounceMapMonumentChest : public Effect {
 public:
  void Init();
  void Reset();  // at rest, stopped

  void OnCreate() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 protected:
  float height = 0.5f;
  Vec2 position, scaleV{1, 1};  // at rest
  Vec2 pause{0.1f, 5};          // from … to
  Vec2 squash{0.1f, -0.2f}, stretch{-0.1f, 0.25f};

 private:
  void Rest();
  void Squash();
  void Hop();

  float angle = 0, delay = 0, h = 0, speed = 1000, nextBouncePercent = 10, dir = 0;
  bool bouncingDown = false, bouncingUp = false;
};

// The same, a little lower, for a friend's face. Starts by itself.
class FxBounceMapFacebookFriend final : public FxBounceMapMonumentChest {
 public:
  FxBounceMapFacebookFriend() { height = 0.4f; }

  void OnCreate() override { Effect::OnCreate(); }
  void OnStart() override;
};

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

// Swings up and down, sideways or in a circle; with neither direction it rocks by radius × 45 degrees.
class FxSwing final : public Effect {
 public:
  void Init(bool vertical, bool horizontal, float radius = 0.2f, float speed = 100);
  void Reset() { rt->angle = angleI; }

  void OnCreate() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  bool vertical = false, horizontal = false;
  float radius = 0.2f, speed = 100, angle = 0, angleI = 0;
  Vec2 position;
};

// A won star comes down into its place, from `p` away, and shakes the screen. Removes itself.
class FxZoomStarIn final : public Effect {
 public:
  void Init(Vec2 p, float delay = 0);

  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  float scaleI = 6, scaleF = 1, delay = 0, lerp = 0;
  Color color;
  Vec2 pI, pF;
  Ref<SceneObject> iconRt, backRt;  // where the two halos go
  SpriteRef sprHaloBack, sprHaloFront;
};

// Gives its image the platform's sign for sharing.
class FxShareIconPlatform final : public Effect {
 public:
  void OnCreate() override;
};
