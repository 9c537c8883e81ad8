#include "board/BoardFlights.h"

#include "board/BoardLook.h"
#include "board/GameControl.h"
#include "board/LevelScreen.h"
#include "data/PlayerPrefsManager.h"
#include "data/state/LevelState.h"

// ---- A booster on its way to the next bricks

BoosterComet::BoosterComet(GameControl& board, BoosterType type, Vec2 from, float delay,
                           BoosterSpawnType spawn)
    : BoardFlight(board), type(type), spawn(spawn), from(from), delay(delay) {}

bool BoosterComet::Step(float dt) {
  auto& line = *GamePotline::Instance;
  if (!launched) {
    if ((delay -= dt) >= 0) return true;
    launched = true;
    if (spawn == BoosterSpawnType::DEFAULT) {
      nextId = line.GetSetFirstNextListIdNotBlaster(type, true);
      board.UndoAddBuyBlast(type, nextId);
    }
    return true;
  }
  if ((time += dt) < FlightTime) return true;
  if (spawn == BoosterSpawnType::DEFAULT && nextId >= 0) line.SetBlasterSpritesOnNextList();
  return false;
}

// ---- The blaster that a group of four or more earned

NewBlaster::NewBlaster(GameControl& board, BoosterType type, Vec2 from)
    : BoardFlight(board), type(type), from(from) {}

bool NewBlaster::Step(float dt) {
  auto& line = *GamePotline::Instance;
  if (!flying) {
    if ((time += dt) < ZoomTime + PauseTime) return true;
    flying = true;
    if (type != BoosterType::NONE) nextId = line.GetSetFirstNextListIdNotBlaster(type, true);
    return true;
  }
  lerp = std::min(1.0f, lerp + speed * dt);
  speed += 20 * dt;
  if (lerp < 1) return true;
  if (nextId >= 0) line.SetBlasterSpritesOnNextList();
  board.Look().Arrived(*this);
  return false;
}

// ---- A brick out of a jar

JarBrick::JarBrick(GameControl& board, int color, BoosterType type, Vec2 from, float delay)
    : BoardFlight(board), color(color), type(type), from(from), delay(delay) {}

bool JarBrick::Step(float dt) {
  switch (phase) {
    case Phase::IN_JAR:
      if ((time += dt) >= 0.15f) phase = Phase::LEAVING;
      return true;
    case Phase::LEAVING:
      lerp = std::min(1.0f, lerp + 6 * dt);
      if (lerp >= 1) phase = Phase::WAITING, lerp = 0;
      return true;
    case Phase::WAITING:
      if ((delay -= dt) < 0) phase = Phase::FLYING;
      return true;
    case Phase::FLYING: break;
  }
  lerp = std::min(1.0f, lerp + dt * (lerp + 2));
  if (lerp < 1) return true;
  GamePotline::Instance->potterNext(color, GamePotline::Place + GamePotline::GetPosition(0).place, type);
  if (type == BoosterType::WILD_BRICK) board.UndoAddWildBrick(color);
  over = true;  // it no longer counts as under way
  if (GamePotline::Instance->HommingToPotCount() < 1) board.checkForMatches = true;
  board.Look().Arrived(*this);
  return false;
}

// ---- A blaster onto a brick

HomingBlaster::HomingBlaster(GameControl& board, Ref<GameBrickControl> target, BoosterType type,
                             bool hatTrickBooster)
    : BoardFlight(board),
      target(target),
      type(type),
      hatTrickBooster(hatTrickBooster),
      color(target->GetLocateBlasterColor()) {}

bool HomingBlaster::Step(float dt) {
  float middle = (0.5f - std::abs(lerp - 0.5f)) * 2;
  lerp = std::min(1.0f, lerp + dt * (3 - middle));
  if (lerp < 1) return true;
  if (target) target->SetLocateBlaster(type, color);
  return false;
}

// ---- Undo and countdown

bool UndoRun::Step(float dt) {
  if ((timer -= dt) > 0) return true;
  if (!restored) {
    restored = true;
    timer = 0.5f;
    board.UndoLastMove();
    return true;
  }
  board.gameState = board.hasTutorial ? GameState::TUTORIAL : GameState::TOUCH;
  if (board.hasTutorial) board.tutorialPause = 0.4f;
  return false;
}

bool BonusCountdown::Step(float dt) {
  if ((timer -= dt) > 0) return true;
  if (--step >= -1) {
    timer = step < 0 ? OutTime : StepTime;
    return true;
  }
  if (board.gameState == GameState::LEVEL_COMPLETED) return false;
  board.gameState = GameState::TOUCH;
  board.Screen().StartBonusTime();
  levelState.openSkyDoorBonusLevelId = PlayerPrefsManager::state.gameOnBonusLevelId;
  PlayerPrefsManager::SetGameOnBonusLevelId(0);
  return false;
}

// ---- The board's side

void GameControl::StepFlights(float dt) {
  // A flight may start another.
  for (std::size_t i = 0, count = flights.size(); i < count; i++)
    if (!flights[i]->over) flights[i]->over = !flights[i]->Step(dt);
  std::erase_if(flights, [](auto& flight) { return flight->over; });
}

void GameControl::PlayBoosterComet(BoosterType booster, Vec2 from, BoosterSpawnType spawn, float delay) {
  auto comet = std::make_unique<BoosterComet>(*this, booster, from, delay, spawn);
  Look().CometStarted(*comet);
  flights.push_back(std::move(comet));
}

// The last brick leaves first, and behind the bricks of jars opened before.
void GameControl::OpenJar(const std::vector<int>& colors, BoosterType booster, Vec2 from) {
  int total = _gamePotline->HommingToPotCount() + int(colors.size());
  for (int i = int(colors.size()); i-- > 0;) {
    auto brick =
        std::make_unique<JarBrick>(*this, colors[std::size_t(i)], booster, from, 0.05f * float(total - i));
    Look().JarBrickStarted(*brick);
    flights.push_back(std::move(brick));
  }
}

void GameControl::BringWildBrick(Vec2 from) {
  const auto colours = _gamePotline->GetValidBrickColours();
  OpenJar({colours.empty() ? 1 : colours.front()}, BoosterType::WILD_BRICK, from);
}

void GameControl::StartUndo() {
  auto undo = std::make_unique<UndoRun>(*this);
  Look().UndoStarted(*undo);
  flights.push_back(std::move(undo));
  gameState = GameState::UNDO;
}
