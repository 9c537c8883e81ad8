// From a tap to a falling brick; gravity; what waits above the columns; the tower of a tall part.
#include "board/GameControl.h"
#include "board/BoardLook.h"
#include "board/LevelScreen.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "shell/MainManager.h"

// ---- Taps

void GameControl::Touch() {
  if (gameState == GameState::TUTORIAL || Input::Touches().empty()) return;
  SelectColumn(Input::Touches().front().world);
  if (column >= 0) SetColumnToDropNext();
}

void GameControl::SelectColumn(Vec2 world) {
  column = int(std::floor(world.x + float(w) * 0.5f));
  row = yI + int(std::floor(float(MainManager::currentLevelHeight()) * 0.5f - world.y));
  if (column < 0 || column >= w) column = -1;
  if (row < yI || row >= yF) row = -1;
  // The panels lie near the upper and the lower edge.
  if (Engine::Get().ViewSize().y * 0.5f - std::abs(world.y) <= 1.4f) column = row = -1;
  if (lockedColumn >= 0 && lockedColumn != column) column = -1;
}

void GameControl::TapColumn(int tapped) {
  if (gameState == GameState::TUTORIAL || tapped < 0 || tapped >= w) return;
  if (lockedColumn >= 0 && lockedColumn != tapped) return;
  column = tapped;
  SetColumnToDropNext();
}

void GameControl::SetColumnToDropNext() {
  int target = std::exchange(column, -1);
  row = -1;
  if (target < 0 || gameState != GameState::TOUCH || winRuns || ActivePotBricks() > 0) return;
  int landing = GetFirstEmptyRow(target);
  if (landing < 0) return Look().NoRoom(target);
  if (!_gamePotline->DropNext(target, landing) || tutorialStep <= 0) return;
  // The lesson waited for this throw.
  lockedColumn = -1;
  Screen().CloseGuide();
  gameState = GameState::TUTORIAL;
}

bool GameControl::AcceptsTap() const {
  return gameState == GameState::TOUCH && !winRuns && ActivePotBricks() == 0 && _gamePotline->CanThrow();
}

// Not between the last move and what the board makes of it: there a booster would be spent for nothing. Nor
// while another flies, so that an impatient finger spends one.
bool GameControl::AcceptsBooster() const {
  return gameState == GameState::TOUCH && !winRuns && !lossAnnounced && !checkForMatches && Rests() &&
         _gamePotline->HommingToPotCount() < 1 && _gamePotline->BoostersHomming() < 1 &&
         _gamePotline->pot > 0;
}

int GameControl::GetFirstEmptyRow(int x) const {
  int lowest = -1;
  for (int y = yI; y < yF; y++) {
    const GameCell& cell = gameCells(x, y);
    if (!cell.isActive) continue;
    if (cell.gbc) break;
    lowest = y;
  }
  return lowest;
}

// ---- Bricks

Ref<GameBrickControl> GameControl::CreateBrick(int x, int y, int digits, std::string alphas, SpawnType fall,
                                               BoosterType isBlaster, const GameRiseAndDrop* rad) {
  if (!gameCells.Has(x, y) || !gameCells(x, y).isActive) return {};
  // Only a piece of a big brick, and a blaster made of a brick, take the place of another.
  bool replaces = fall == SpawnType::NONE || fall == SpawnType::BIGBOY_BREAK;
  if (gameCells(x, y).gbc && !replaces) return {};
  auto layer = Look().BricksLayer();
  auto object = NewObject("Brick", layer ? layer : Owner());
  object->anchorMin = object->anchorMax = {0, 1};
  auto brick = object->GetOrAdd<GameBrickControl>();
  brick->Init(*this, x, y, digits, std::move(alphas), fall, isBlaster, rad);
  if (!brick->HasPieces()) {
    Destroy(object);
    return {};
  }
  bricks.push_back(brick);
  return brick;
}

void GameControl::MoveBricksAbove(int x, int y) {
  bool obstacle = false;
  for (int row = y - 1; row >= 0; row--) {
    if (!gameCells.Has(x, row)) continue;
    const GameCell& cell = gameCells(x, row);
    auto* brick = cell.gbc.Get();
    if (brick && !brick->isLocked) {
      brick->MoveMe(obstacle ? 0.0f : 1.0f);
      return;
    }
    obstacle |= !cell.isActive || brick;
  }
}

// ---- What rises and drops back in: the contents of bubbles, and balloons

void GameControl::Release(std::shared_ptr<GameRiseAndDrop> item, GameBrickControl& from) {
  item->from = ToScreen(from.place);
  if (item->isBalloon) item->delay = 0;
  rising.push_back(item);
  Look().ItemRose(*item, from);
}

void GameControl::StepRising(float dt) {
  bool arrived = false;
  for (std::size_t i = 0; i < rising.size(); i++) {
    GameRiseAndDrop& item = *rising[i];
    item.scale = std::min(1.0f, item.scale + dt);
    if (item.phase == GameRiseAndDrop::Phase::WAITING) {
      if ((item.delay -= dt) >= 0) {
        item.from.y -= 2 * dt;
        continue;
      }
      item.column = SetDynamicColumnList(rising[i]);
      item.to = {(1 - float(w)) * 0.5f + float(item.column), 5.15f};
      item.speed = std::max(0.1f, (1 - (item.to.y - item.from.y) / 25) * 0.9f);
      item.phase = GameRiseAndDrop::Phase::RISING;
    }
    item.lerp = std::min(1.0f, item.lerp + item.speed * dt);
    if (item.lerp < 1) continue;
    item.phase = GameRiseAndDrop::Phase::ARRIVED;
    item.isReadyToDrop = arrived = true;
  }
  if (!arrived) return;
  std::erase_if(rising, [](auto& item) { return item->isReadyToDrop; });
  if (gameState == GameState::TOUCH) CheckRiseAndDropList();
  checkForMatches = true;  // above a full column it may decide the level
}

int GameControl::RiseAndDropRising() const { return int(rising.size()); }

int GameControl::RiseAndDropTotal() const {
  int count = 0;
  for (auto& queue : riseAndDropList) count += int(queue.size());
  for (auto& item : rising) count += item->column < 0;
  return count;
}

// One item a column at a time; one that is still rising holds back those behind it.
void GameControl::CheckRiseAndDropList() {
  if (!Rests()) return;
  for (int x = 0; x < w; x++) {
    auto& queue = riseAndDropList[std::size_t(x)];
    if (queue.empty() || !queue.front()->isReadyToDrop) continue;
    if (firstActiveRow[std::size_t(x)] < 0) {
      // The tower rose past this column's last cell: on to another one.
      auto item = queue.front();
      queue.erase(queue.begin());
      item->isReadyToDrop = false;
      item->phase = GameRiseAndDrop::Phase::WAITING;
      item->column = -1;
      item->delay = item->lerp = 0;
      item->from = item->to;
      rising.push_back(item);
      continue;
    }
    int landing = GetFirstEmptyRow(x);
    if (landing < 0) continue;
    auto item = queue.front();
    queue.erase(queue.begin());
    CreateBrick(x, landing, item->color,
                item->isDoubleBubble ? "b"
                : item->isBalloon    ? "d"
                                     : "",
                SpawnType::RISE_AND_DROP, BoosterType::NONE, item.get());
    if (item->rt) Destroy(item->rt);
  }
}

void GameControl::RemoveRemainingRiseAndDropElements() { Look().OnBoard(BoardEvent::ITEMS_LEAVE); }

// ---- The tower of a tall part rises when fewer than seven rows of the window are filled

void GameControl::CheckRiseTower() {
  if (yI >= yOffset || !Rests()) return;
  int top = yI;
  auto empty = [this](int y) {
    for (int x = 0; x < w; x++)
      if (gameCells(x, y).gbc) return false;
    return true;
  };
  while (top < yF && empty(top)) top++;
  int rise = std::max(0, top + 7 - yF);
  if (rise == 0) return;
  int height = MainManager::currentLevelHeight();
  for (int y = yF; y < std::min({yF + rise + 1, height + yOffset + 1, h}); y++)
    for (int x = 0; x < w; x++)
      if (auto brick = BrickAt(x, y)) brick->Owner()->SetActive(true);
  scrollLerp = 0;
  yIlast = yI;
  yI = std::min(yI + rise, yOffset);
  yF = std::clamp(yI + height, std::min(height, h), h);
  FindFirstActiveRows();
  gameState = GameState::SCROLL_GAME;
  showZorbex = false;
}
