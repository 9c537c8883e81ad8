// What is under way on the board and will finish a move: boosters and bricks flying to the next bricks,
// homing blasters, an undo, a countdown. Each is a record with its own clock that does its deed at its
// moment, seen or not; the effects follow a record and only draw.
#pragma once

#include <memory>
#include <vector>

#include "data/BoardTypes.h"
#include "engine/Math.h"
#include "engine/Ref.h"

class GameBrickControl;
class GameControl;

class BoardFlight : public Tracked {
 public:
  explicit BoardFlight(GameControl& board) : board(board) {}
  // One step of its clock. False: it has done its deed and is over.
  virtual bool Step(float dt) = 0;
  virtual bool HoldsThrows() const { return false; }  // a booster on its way to the next bricks
  virtual bool BringsBrick() const { return false; }  // a brick that will be pushed into the line
  virtual bool OutlivesUndo() const { return false; }
  virtual BoosterType StillGathers() const { return BoosterType::NONE; }  // earned, but not yet in the line
  bool over = false;  // taken away with the bricks it belonged to

 protected:
  GameControl& board;
};

// A booster from a button, a gift or the level's start, flying to the first plain next brick (or, as
// WILD_BAR, to its own button, which changes nothing). Launched after `delay`, it is there
// 0.175 s later.
class BoosterComet final : public BoardFlight {
 public:
  BoosterComet(GameControl& board, BoosterType type, Vec2 from, float delay, BoosterSpawnType spawn);
  bool Step(float dt) override;
  bool HoldsThrows() const override { return true; }
  bool OutlivesUndo() const override { return true; }  // it was paid for

  BoosterType type;
  BoosterSpawnType spawn;
  Vec2 from;
  float delay;
  bool launched = false;
  int nextId = -1;  // the next brick it goes to; -1: none is free, it will wait for one
  float time = 0;   // since the launch
  static constexpr float FlightTime = 0.175f;
};

// The blaster made by a group of four or more. It gathers the group's bricks where they were, then flies to
// the first plain next brick, which is reserved at that moment. A group that earns nothing only shrinks away.
class NewBlaster final : public BoardFlight {
 public:
  NewBlaster(GameControl& board, BoosterType type, Vec2 from);
  bool Step(float dt) override;
  bool HoldsThrows() const override { return flying; }
  BoosterType StillGathers() const override { return flying ? BoosterType::NONE : type; }

  BoosterType type;
  Vec2 from;
  float time = 0;  // of gathering: an eighth of a second of zoom, then 0.2 s of pause
  bool flying = false;
  int nextId = -1;
  float lerp = 0;  // of the flight, which accelerates
  float speed = 1;
  static constexpr float ZoomTime = 0.125f, PauseTime = 0.2f;
};

// One brick flying out of an opened jar, or the wild brick from its button, into the front of the line. It
// brings one move with it.
class JarBrick final : public BoardFlight {
 public:
  JarBrick(GameControl& board, int color, BoosterType type, Vec2 from, float delay);
  bool Step(float dt) override;
  bool BringsBrick() const override { return true; }
  bool OutlivesUndo() const override { return type == BoosterType::WILD_BRICK; }

  enum class Phase { IN_JAR, LEAVING, WAITING, FLYING };
  int color;
  BoosterType type;  // WILD_BRICK or NONE
  Vec2 from;         // where the jar stood
  float delay;       // of WAITING: behind its companions and behind the bricks of other jars
  Phase phase = Phase::IN_JAR;
  float time = 0;  // of IN_JAR, in seconds
  float lerp = 0;  // 0 to 1 in LEAVING, and again in FLYING
};

// A blaster flying onto a brick of the board, which turns into that blaster when it lands.
class HomingBlaster final : public BoardFlight {
 public:
  HomingBlaster(GameControl& board, Ref<GameBrickControl> target, BoosterType type, bool hatTrickBooster);
  bool Step(float dt) override;

  Ref<GameBrickControl> target;  // gone: it lands without changing anything
  BoosterType type;
  bool hatTrickBooster;  // it comes out of the mascot's hat
  int color;
  float lerp = 0;
};

// The undo booster at work: the board shakes, is restored after 0.4 s, and comes to rest 0.5 s later.
class UndoRun final : public BoardFlight {
 public:
  using BoardFlight::BoardFlight;
  bool Step(float dt) override;
  bool OutlivesUndo() const override { return true; }

  bool restored = false;
  float timer = 0.4f;  // seconds left in the present half
};

// "3", "2", "1" and "go" before a bonus level; the board accepts taps when it ends.
class BonusCountdown final : public BoardFlight {
 public:
  using BoardFlight::BoardFlight;
  bool Step(float dt) override;
  bool OutlivesUndo() const override { return true; }

  int step = 3;  // the number shown; 0 is "go", -1 leaves the screen
  float timer = StepTime;
  static constexpr float StepTime = 0.8f, OutTime = 0.05f;
};
