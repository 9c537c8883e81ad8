// The effects that follow a record of the board (BoardFlights.h, GameRiseAndDrop.h) and only draw: bubbles
// that rise to a column, boosters and bricks that fly into the line or onto a brick. The record finishes the
// move; when it is gone, its effect ends.
#pragma once

#include "board/BoardFlights.h"
#include "board/GameRiseAndDrop.h"
#include "fx/Effect.h"

class BrickView;
class GameBrickControl;
class PlokBricksConfigurator;

// Where a slot of the line is seen.
Vec2 SlotOfLine(int nextId);

// A brick out of a bubble, or a balloon, rises to its column and waits there until it drops in.
class FxBubbleFlyToColumn final : public Effect {
 public:
  void Init(const PlokBricksConfigurator& configurator, GameRiseAndDrop& item);
  void OnUpdate() override;

 private:
  Ref<GameRiseAndDrop> rad;
  const PlokBricksConfigurator* sprites = nullptr;
  float angleBounce = 100, zigzagAngle = 0, createMiniBubbleTimer = 0;
};

// A comet that stretches to the next brick, or to its button, and bursts there.
class FxHommingBoosterCometToNext final : public Effect {
 public:
  void Init(const PlokBricksConfigurator& configurator, BoosterComet& comet);
  void OnUpdate() override;

 private:
  void Launch();
  Ref<BoosterComet> comet;
  const PlokBricksConfigurator* sprites = nullptr;
  bool launched = false;
};

// A group of four or more gathers into the blaster it earned, which flies to the next bricks; without one it
// shrinks away.
class FxMatch4ZoomOut final : public Effect {
 public:
  void Init(const PlokBricksConfigurator& configurator, NewBlaster& blaster);
  void Take(const GameBrickControl& brick, BrickView& view);  // the brick's body, with a halo behind it
  void OnUpdate() override;
  void Bind(Fields& f) override { f("backRt", backRt)("frontRt", frontRt); }

 private:
  void Halo(Vec2 place);
  Ref<NewBlaster> blaster;
  const PlokBricksConfigurator* sprites = nullptr;
  Ref<SceneObject> backRt, frontRt;
  Vec2 pI;
};

// An opened jar: loses its lid, hops, and slides off the screen behind the line.
class FxPotter final : public Effect {
 public:
  void Init(bool throwLid);
  void OnUpdate() override;

 private:
  float lerp = 0, dir = 1, speed = 0;
  Vec2 p;
};

// One brick out of a jar, over to the front of the line.
class FxPotterBrickToNext final : public Effect {
 public:
  void Init(JarBrick& brick);
  void OnUpdate() override;

 private:
  Ref<JarBrick> brick;
  JarBrick::Phase phase = JarBrick::Phase::IN_JAR;
  Vec2 pI, pF, v;
};

// A blaster that flies onto a brick of the board.
class FxLocateBooster final : public Effect {
 public:
  void Init(const PlokBricksConfigurator& configurator, HomingBlaster& blaster);
  void OnUpdate() override;

 private:
  void Land();
  Ref<HomingBlaster> blaster;
  Vec2 pI, pF;
  float scaleMin = 0.5f;
};
