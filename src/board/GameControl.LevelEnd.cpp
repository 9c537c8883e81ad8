// Won, lost, or going on: asked after every match pass. Then the results of a won level, and the record of a lost one.
#include "board/GameControl.h"
#include "board/LevelScreen.h"
#include "board/LifeStake.h"
#include "data/DataManager.h"
#include "data/PlayerPrefsManager.h"
#include "data/state/LevelState.h"
#include "data/state/LivesState.h"
#include "data/state/MapState.h"
#include "data/state/ProgressState.h"
#include "hosted/GameSparksManager.h"
#include "messages/Level.h"
#include "shell/MainManager.h"

// In this order: no column has room (lost) - nothing stands or waits (won) - moves are left (play on) - out of moves.
void GameControl::CheckLevelState() {
  if (gameState != GameState::TOUCH || tutorialStep >= 0 || winRuns || !Rests() ||
      _gamePotline->HommingToPotCount() > 0)
    return;

  bool full = true;
  for (int x = 0; x < w && full; x++) full = GetFirstEmptyRow(x) < 0;
  if (full) {
    if (isLevelBonus) return Screen().EndBonusTime();
    if (ForgivesLoss()) return RepeatPart();
    if (std::exchange(lossAnnounced, true)) return;
    NoLevelCompleted("full_screen");
    Screen().LevelFailed(0.5f);
    Screen().ShowStreak(false);
    return;
  }

  levelCompleted = RiseAndDropTotal() < 1 && CheckCellsForLevelComplete();
  if (levelCompleted) {
    if (isLevelBonus) return Screen().EndBonusTime();
    return OnCompletedLevelPart();
  }

  if (_gamePotline->pot > 0 || RiseAndDropRising() > 0) return;
  if (RiseAndDropTotal() < 1) return ForgivesLoss() ? RepeatPart() : LostByMoves();
  // What waits over a column with room drops first and may still clear the board.
  for (int x = 0; x < w; x++)
    if (!riseAndDropList[std::size_t(x)].empty() && GetFirstEmptyRow(x) >= 0) return;
  LostByMoves();
}

// The first three levels let the player try the same part again.
bool GameControl::ForgivesLoss() const {
  return levelState.currentLevel->num == progressState.worldLevelNum && progressState.worldLevelNum <= 3;
}

void GameControl::RepeatPart() {
  gameState = GameState::LEVELPART_COMPLETED;
  StartRoutine(LevelPartClearCR(true));
}

void GameControl::LostByMoves() {
  if (std::exchange(lossAnnounced, true)) return;
  NoLevelCompleted("moves");
  if (_inGameMessageBus)
    _inGameMessageBus->SendMessage(
        ShowLevelOutOfMoves(Ref<GameControl>(this), true, true, false, false, false, false));
  Screen().ShowStreak(false);
}

bool GameControl::CheckCellsForLevelComplete() const {
  for (auto& cell : gameCells)
    if (cell.gbc) return false;
  return true;
}

// None in tests and tools that keep no progress.
IDataManager* GameControl::Data() const { return FindLoaded<IDataManager>(true).Get(); }

// ---- Won

void GameControl::OnCompletedLevelPart() {
  if (!levelState.PlayingInTornament) {  // a race does the same in its own way
    if (++levelPart < levelPartTotal) {
      gameState = GameState::LEVELPART_COMPLETED;
      StartRoutine(LevelPartClearCR(false));
      return;
    }
    LifeStake::Forfeit();
    if (livesState.lives < MainManager::livesDefault() && !useEnergySystem) MainManager::SetLives(1, false);
    AdvanceWorld();
    gameState = GameState::LEVEL_COMPLETED;
    UpdateDynamic(true);
  }
  winRuns = true;
  StartRoutine(LevelClearCR());
}

void GameControl::AdvanceWorld() {
  if (levelState.currentLevel->num == progressState.worldLevelNum) {
    if (levelState.currentLevel->num % 15 == 0)
      PlayerPrefsManager::SetGameOnBonusLevelId(progressState.worldLevelId);
    progressState.worldLevelId++;
    progressState.worldLevelNum++;
    MainManager::WorldLevelChanged();
    mapState.advanceLevel = true;
  } else if (isLevelExtra) {
    mapState.advanceLevelExtra = true;
    PlayerPrefsManager::SetLevelExtra(Data() ? int(Data()->levelList.size()) : 0, 16);
  } else {
    return;
  }
  if (!MainManager::IsHatTrickEnabled()) return;
  Screen().HatTrickGrows();
  MainManager::IncreaseHatTrick();
}

void GameControl::SaveLevelClearResults() {
  Level& level = *levelState.currentLevel;
  GameScoreComputation result;
  result.Compute(starBounds, isLevelExtra ? LevelStatus() : level.status, score, _gamePotline->pot);
  if (levelState.PlayingInTornament) return SendEvent(result.FinalScore, result.Stars);

  mapState.addStarsToLevel += result.Stars;
  progressState.stars += result.CountNewStars;
  if (isLevelExtra) {
    progressState.score += result.FinalScore;
    progressState.cups++;
    if (Data() && Data()->player) {
      Data()->player->score = progressState.score;
      Data()->player->cups = progressState.cups;
      Data()->SavePlayerFile();
    }
  } else {
    level.status.stars = result.status.stars;
    if (level.section && result.Stars > 0) {
      // Three monuments of five levels; a section with more levels has no fourth.
      auto& levels = level.section->levelList;
      auto& monuments = level.section->monumentStars;
      auto place = std::find(levels.begin(), levels.end(), levelState.currentLevel);
      std::size_t monument = std::size_t(place - levels.begin()) / 5;
      if (place != levels.end() && monument < monuments.size() && monuments[monument] <= 14)
        monuments[monument] += result.Stars;
    }
    scoreDif = result.ScoreDif;
    if (scoreDif > 0) {
      level.status.score = result.FinalScore;
      progressState.score += scoreDif;
      if (Data()) Data()->SetPlayerLevelScoreTable(level);
    }
    if (Data() && (scoreDif > 0 || mapState.addStarsToLevel > 0 || mapState.advanceLevel))
      Data()->SavePlayerLevel(level.num, level.status, true);
    result.status = level.status;
  }
  PostToServer(result.Stars);
  if (isLevelExtra) missionEvents.missionStartStars = 0;
  SendEvent(result.status.score, result.status.stars);
}

// Others see what was won. Who has just come far enough for the backend gets it now.
void GameControl::PostToServer(int pointsToAdd) {
  if (auto& backend = GameSparksManager::m_instance) {
    if (pointsToAdd <= 0) return;
    backend->PostToAllChallenges(pointsToAdd);
    MainManager::PostCurrentScoreToServer();
    MainManager::SaveGameToServer();
  } else if (MainManager::Instance) {
    MainManager::Instance->CheckEnableGameSparks();
  }
}

void GameControl::SendEvent(int points, int stars) {
  missionEvents.missionPoints = points;
  missionEvents.missionStars = stars;
  missionEvents.missionSpareMoves = _gamePotline->pot;
  missionEvents.missionTotalMoves = TotalMoves();
  Screen().MissionCompleted(missionEvents);
}

// The first continue gives 5 moves, the second 8, each later one 10.
int GameControl::TotalMoves() const {
  int continues = missionEvents.missionContinuesUsed;
  int bought = continues == 0 ? 0 : continues == 1 ? 5 : 13 + 10 * (continues - 2);
  return bought + levelState.currentLevel->pot - _gamePotline->pot;
}

// ---- Lost

void GameControl::NoLevelCompleted(std::string_view condition) {
  const Level& level = *levelState.currentLevel;
  missionEvents.missionLoseCondition = condition;
  missionEvents.missionMovesToComplete = CanCompleteWith();
  int left = missionEvents.missionRemainingBlocks = CountLevelBricks();
  float done = level.bricksForMinimumScore > 0 ? 1 - float(left) / float(level.bricksForMinimumScore) : 0;
  missionEvents.missionCompletionPercent = std::trunc(Clamp01(done) * 10000) / 100;
  missionEvents.missionPoints = score;
  missionEvents.missionSpareMoves = _gamePotline->pot;
  missionEvents.missionTotalMoves = TotalMoves();
  if (missionEvents.missionContinuesUsed == 0) UpdateDynamic(false);
}

// Two throws clear three bricks of a colour, and obstacles that touch plain bricks go with them.
int GameControl::CanCompleteWith() const {
  int blocks[6] = {};  // 0: hits that obstacles need; 1 to 5: bricks of each colour
  int touching = 0;
  float parts = 0;
  Grid<char> cleared(w, h);  // an obstacle counts once as touched
  auto add = [&](int color, int times) {
    if (color >= 1 && color <= 5)
      blocks[color] += times;
    else
      blocks[0] += times + (color == 9);
  };
  auto isPlain = [](const GameBrickControl& b) { return b.color >= 1 && !b.IsCovered(); };
  for (auto& cell : gameCells) {
    auto* b = cell.gbc.Get();
    if (!b) continue;
    if (b->color >= 1 && b->color <= 5) {
      blocks[b->color]++;
      if (isPlain(*b))
        for (auto [dx, dy] : {std::pair{-1, 0}, {0, -1}, {1, 0}, {0, 1}}) {
          auto next = BrickAt(cell.x + dx, cell.y + dy);
          if (next && !isPlain(*next)) touching += !std::exchange(cleared(cell.x + dx, cell.y + dy), true);
        }
    }
    for (int layer : b->multiBricks) add(layer, 2);
    if (b->isBubble) {
      blocks[0] += 1 + b->isDoubleBubble;
      for (int inside : b->innerBubbleList) add(inside, 1);
    }
    blocks[0] += b->isWhite || b->isWhiteColor || b->isClone || b->isFloor;
    blocks[0] += b->isIceTriple ? 3 : b->isIceDouble ? 2 : b->isIce;
    blocks[0] += b->isWood + 2 * b->isChain + 2 * b->isBalloon + 2 * b->isArmor + 10 * b->isBubbleMachine;
    if (b->isBigBoy) {
      blocks[0]++;
      bool two = b->bigBoyType == BigBoyType::_2x1 || b->bigBoyType == BigBoyType::_1x2;
      parts += two ? 0.5f : b->bigBoyType == BigBoyType::_3x1 ? 0.33f : 0.25f;
    }
  }
  int moves = std::max(0, blocks[0] + int(parts) - touching);
  for (int k = 1; k <= 5; k++)
    if (int n = blocks[k]) moves += n % 2 + (n + 1) / 2 + n / 4;
  return moves;
}

static int DecimalDigits(int number) { return int(std::to_string(number).size()); }

// In this part, and in those to come.
int GameControl::CountLevelBricks() const {
  int count = 0;
  for (auto& cell : gameCells)
    if (auto* b = cell.gbc.Get())
      count += b->isBubble && b->digits > 0 ? DecimalDigits(b->digits) : 1 + int(b->multiBricks.size());
  const auto& parts = levelState.currentLevel->data;
  for (std::size_t i = std::size_t(levelPart) + 1; i < parts.size(); i++)
    for (int x = 0; x < parts[i]->width; x++)
      for (int y = 0; y < parts[i]->height; y++) {
        const CellMap& cell = parts[i]->cellMap(x, y);
        if (cell.isActive) count += cell.digits > 0 ? DecimalDigits(cell.digits) : !cell.alphas.empty();
      }
  return count;
}
