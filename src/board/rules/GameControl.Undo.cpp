// Taking the last throw back. A record holds the board by its cell codes; an undo makes every brick anew.
#include "board/GameControl.h"
#include "board/BoardLook.h"
#include "board/LevelScreen.h"
#include "shell/MainManager.h"

Undo GameControl::TakeUndo() const {
  const GamePotline& line = *_gamePotline;
  Undo record;
  record.streak = Screen().Streak();
  record.pot = line.pot;
  record.score = score;
  record.yI = yI;
  for (const Next& next : line.nextList) {
    record.next.push_back({next.digits, next.alphas, next.isBlaster});
    if (record.next.size() == 3) break;
  }
  record.potlineString = line.potlineString;
  record.potlineForcedCount = line.potlineForcedCount;
  record.potlineToBlast = line.potlineToBlast;
  for (auto& flight : flights)
    if (auto booster = flight->StillGathers(); booster != BoosterType::NONE && !flight->over)
      record.potlineToBlast.push_back(booster);
  record.paidBoosters = line.paidBoosters;
  record.validColorsString = line.validColorsString;
  record.cellMapUndo = Grid<CellMapUndo>(w, h);
  for (auto& cell : gameCells)
    if (auto* brick = cell.gbc.Get(); brick && brick->x == cell.x && brick->y == cell.y)  // a big brick once
      record.cellMapUndo(cell.x, cell.y) = {brick->digits, brick->alphas, brick->isBlaster};
  for (std::size_t i = 0; i < riseAndDropList.size(); i++)
    for (auto& item : riseAndDropList[i]) record.riseAndDropList[i].push_back(*item);
  return record;
}

void GameControl::UndoNextPosition(Vec2 position) {
  if (!undoList.empty()) undoList.back().undoNextPosition = position;
}

void GameControl::UndoAddBuyMovesToAll(int value) {
  for (auto& record : undoList) record.pot += value;
}

// The brick now in slot `pos` stood one slot further back at each earlier throw. Where it was not in sight
// yet, or that slot is taken, the booster waits in that record: what was paid for outlives every undo.
void GameControl::UndoAddBuyBlast(BoosterType booster, int pos) {
  _gamePotline->paidBoosters.push_back(booster);
  int back = 0;
  for (auto record = undoList.rbegin(); record != undoList.rend(); ++record) {
    record->paidBoosters.push_back(booster);
    int slot = pos + ++back;
    Next* next = pos >= 0 && slot < int(record->next.size()) ? &record->next[std::size_t(slot)] : nullptr;
    if (next && next->IsPlain() && next->isBlaster == BoosterType::NONE)
      next->isBlaster = booster;
    else
      record->potlineToBlast.push_back(booster);
  }
}

// It brings its own brick and its move. In each record it stands behind the brick that comes back.
void GameControl::UndoAddWildBrick(int color) {
  _gamePotline->paidBoosters.push_back(BoosterType::WILD_BRICK);
  for (auto& record : undoList) {
    record.paidBoosters.push_back(BoosterType::WILD_BRICK);
    record.next.insert(record.next.begin() + 1, {color, "", BoosterType::WILD_BRICK});
    const Next pushedOut = record.next.back();
    record.next.pop_back();
    record.potlineString.insert(0, pushedOut.Entry());
    record.potlineToBlast.insert(record.potlineToBlast.begin(), pushedOut.isBlaster);
    record.potlineForcedCount++;
    if (!isLevelBonus) record.pot++;
  }
}

void GameControl::UndoLastMove() {
  if (undoList.empty()) return;
  Undo record = std::move(undoList.back());
  undoList.pop_back();
  GamePotline& line = *_gamePotline;

  ClearBricksAndFlights();
  score = record.score;
  Screen().SetStreak(record.streak);
  combo = comboBricks = 0;
  dropLanded = showZorbex = lossAnnounced = false;
  yI = record.yI;
  yF = std::min(yI + MainManager::currentLevelHeight(), h);
  FindFirstActiveRows();
  SetScroll(float(yI));
  scrollLerp = 1;

  Look().OnBoard(BoardEvent::LINE_STOPPED_BURNING);
  for (std::size_t i = 0; i < std::min(line.nextList.size(), record.next.size()); i++) {
    Next& next = line.nextList[i];
    next.digits = record.next[i].digits;
    next.alphas = record.next[i].alphas;
    next.isBlaster = record.next[i].isBlaster;
    next.blasterSpriteOn = next.isBlaster != BoosterType::NONE && next.IsPlain();
    next.place = i == 0 ? record.undoNextPosition : GamePotline::GetPosition(int(i) - 1).place;
    Look().NextChanged(next, false);
  }
  line.potlineString = record.potlineString;
  line.potlineForcedCount = record.potlineForcedCount;
  line.potlineToBlast = record.potlineToBlast;
  line.paidBoosters = record.paidBoosters;
  line.SetValidColors(record.validColorsString);
  line.undoNext(record.undoNextPosition, record.pot);

  for (int y = h - 1; y >= 0; y--)
    for (int x = 0; x < w; x++) {
      const CellMapUndo& cell = record.cellMapUndo(x, y);
      if (cell.digits >= 0 || !cell.alphas.empty())
        CreateBrick(x, y, cell.digits, cell.alphas, SpawnType::NONE, cell.isBlaster);
    }
  // Whatever was on its way to a column has arrived there.
  for (int x = 0; x < MaxColumns; x++)
    for (const GameRiseAndDrop& item : record.riseAndDropList[std::size_t(x)]) {
      auto waiting = std::make_shared<GameRiseAndDrop>(item);
      waiting->phase = GameRiseAndDrop::Phase::ARRIVED;
      waiting->isReadyToDrop = true;
      waiting->lerp = waiting->scale = 1;
      waiting->rt = {};
      riseAndDropList[std::size_t(x)].push_back(waiting);
      Look().ItemRestored(*waiting);
    }
  ShowHideCells(false);
  checkForMatches = true;
  Look().OnBoard(BoardEvent::UNDONE);
}
