// What happens when three bricks touch.
//
//   A brick lands, or one is removed     checkForMatches is raised
//   Nothing on the board moves any more  CheckForMatches runs one match pass, in its fixed order:
//     1. the groups are found            FindMatches, in GameControl.Groups.cpp
//     2. each scores, and one of four or more makes a blaster: SearchForMatches, below
//     3. who is hit, now or a moment later, is decided at once: SetHits, in GameControl.Hits.cpp
//     4. won, lost or going on           CheckLevelState, in GameControl.LevelEnd.cpp
//   Each hit strips one layer            what is empty goes, bricks above fall: GameBrickControl.Hits.cpp
//   A quarter of a second later          checkForMatches is raised again: the cascade goes on
//
// What is seen and heard of it: GroupMatched in look/BoardView.cpp, OnBrick in look/BoardView.Bricks.cpp.
// A player may throw during all this. A brick still in its throw doesn't hold a pass back.
#include "board/GameControl.h"
#include "board/BoardLook.h"
#include "board/LevelScreen.h"
#include "data/PlayerPrefsManager.h"
#include "data/state/LooksState.h"
#include "data/state/ProgressState.h"
#include "framework/StableSort.h"
#include "messages/Streak.h"

void GameControl::CheckForMatches() {
  // A lesson's bricks fall while it talks: there a pass doesn't wait for them.
  if (gameState != GameState::TUTORIAL && ActiveBricks() > 0) return;
  if (!checkForMatches) {
    if (std::exchange(showZorbex, false)) Look().OnBoard(BoardEvent::LONG_CASCADE);
    if (isLevelBonus && gameState == GameState::TOUCH && Screen().BonusTimeIsUp()) {
      gameState = GameState::LEVEL_COMPLETED;
      StartRoutine(LevelBonusClearCR());
    }
    return;
  }
  checkForMatches = false;
  SearchForMatches();
  CheckRiseAndDropList();
  if (gameState == GameState::TOUCH) CheckRiseTower();
  CheckLevelState();
  if (!isLevelBonus) {
    StartRoutine(CheckStateToReduceColors());
    GameAssistant();
  }
  ReportDrop();
}

// Each pass with groups is reported; one without only when it answers for a thrown brick.
void GameControl::ReportDrop() {
  bool answers = std::exchange(dropLanded, false);
  int groups = std::exchange(_matchesMade, 0);
  if (groups > 0 || answers) SendMatchMadeMessage(groups > 0, groups);
  if (groups > 0 && answers) TriggerColourChangingBricks();
}

void GameControl::SendMatchMadeMessage(bool value, int matchesMade) {
  if (_inGameMessageBus)
    _inGameMessageBus->SendMessage(MatchMadeMessage(Ref<GameControl>(this), value, matchesMade));
}

// ---- What a match yields

// Every group scores its bricks plus all bricks of the earlier passes of this cascade.
void GameControl::SearchForMatches() {
  std::vector<MatchGroup> groups = FindMatches();
  if (groups.empty()) {
    if (ActiveBricks() > 0) return;  // a look while a lesson's bricks fall ends no cascade
    if (combo > 2) {
      currentSeedCounter = 0;
      showZorbex = true;
    }
    combo = comboBricks = 0;
    return;
  }
  _matchesMade = int(groups.size());
  for (auto& group : groups) {
    for (auto& brick : group.bricks) {
      if (IsRainbow(brick->isBlaster)) brick->color = 0;
      brick->SetBricksMatchedWithCount(int(group.bricks.size()), group.wilds);
    }
    Look().GroupMatched(group.bricks);
  }
  matchGroupAll.clear();
  ScoreLoneBlasters(groups);
  int weight = 0;
  for (auto& group : groups) weight += TakeGroup(group);
  combo++;
  comboBricks += weight;
  SetHits();
  Look().OnBoard(BoardEvent::GROUPS_DONE);
}

// All blasters that matched by themselves share one number.
void GameControl::ScoreLoneBlasters(const std::vector<MatchGroup>& groups) {
  Vec2 sum;
  int count = 0;
  for (auto& group : groups)
    if (group.bricks.size() == 1 && !group.bricks[0]->isSimon) {
      sum += CellOnScreen(group.bricks[0]->x, group.bricks[0]->y);
      count++;
    }
  if (count == 0) return;
  ScorePopup(comboBricks + 2 * count, sum / float(count), 0.5f);
  currentSeedCounter = 0;
}

// Marks a group's bricks and scores it; its weight counts for the passes to come. A big brick counts double,
// but only in a group of four or more: in a smaller one it breaks and its pieces are still to be cleared.
int GameControl::TakeGroup(MatchGroup& group) {
  Vec2 sum;
  int weight = 0;
  std::size_t size = group.bricks.size();
  for (auto& brick : group.bricks) {
    if (!brick->isMoving) brick->Rest();
    brick->isMatched = true;
    dropLanded |= brick->dropFromPot;  // a wild brick matches in the air: this pass answers for its throw
    if (!brick->isSimon) brick->score = 0;
    if (std::find(matchGroupAll.begin(), matchGroupAll.end(), brick) == matchGroupAll.end())
      matchGroupAll.push_back(brick);
    if (brick->isBigBoy && size < 4) continue;
    int worth = brick->isBigBoy ? 2 : 1;
    sum += CellOnScreen(brick->x, brick->y) * float(worth);
    weight += worth;
  }
  Vec2 middle = weight ? sum / float(weight) : CellOnScreen(group.bricks[0]->x, group.bricks[0]->y);
  if (weight > 0 && size > 1) ScorePopup(comboBricks + weight, middle, size <= 3 ? 0.1f : 0.5f);
  if (size > 3) CreateBoosterComet(group, middle);
  return weight;
}

void GameControl::AddScore(int points) {
  if (!isLevelBonus) score += points;
}

void GameControl::AddBoughtScore(int points) {
  AddScore(points);
  for (auto& record : undoList) record.score += points;
}

void GameControl::ScorePopup(int bricksWorth, Vec2 place, float delay) {
  int points = bricksWorth * looksState.brickDefaultScore;
  AddScore(points);
  Look().ScoreShown(points, place, delay);
}

// ---- Groups of four and more become a blaster

//   line, L           row blaster
//   T, square, skew   star blaster
//   five or more, or any group with a big brick   column blaster
BoosterType GameControl::BlasterOf(const MatchGroup& group, Combination& shape) const {
  using enum Combination;
  shape = FIVE;
  if (group.bricks.size() != 4) return BoosterType::COL_BLASTER;
  for (auto& brick : group.bricks)
    if (brick->bigBoyColor > 0) return BoosterType::COL_BLASTER;

  auto in = [&](int x, int y) {
    auto* brick = BrickInWindow(x, y);
    return brick && group.Has(*brick);
  };
  shape = Z;
  bool straight = false, across = false, upright = false;
  for (auto& brick : group.bricks) {
    int x = brick->x, y = brick->y;
    bool up = in(x, y - 1), down = in(x, y + 1), left = in(x - 1, y), right = in(x + 1, y);
    across |= left || right;
    upright |= up || down;
    if ((left && right) || (up && down)) {
      if ((left || right) && (up || down)) {
        shape = T;
      } else {
        straight = true;
        shape = L;
      }
    } else if (right && up && in(x + 1, y - 1)) {
      shape = O;
    }
  }
  if (!straight) return BoosterType::STAR_BLASTER;
  if (across != upright) shape = I;
  return BoosterType::ROW_BLASTER;
}

void GameControl::CreateBoosterComet(const MatchGroup& group, Vec2 avPosition) {
  Combination shape{};
  BoosterType earned = BlasterOf(group, shape);

  // The lowest row first, from right to left: so the pictures lie over each other as they did on the board.
  auto ordered = group.bricks;
  StableSort(ordered, [this](auto& a, auto& b) { return a->x + w * a->y > b->x + w * b->y; });
  auto blaster = std::make_unique<NewBlaster>(*this, earned, avPosition);
  Look().NewBlasterStarted(*blaster);
  flights.push_back(std::move(blaster));
  for (auto& brick : ordered) {
    brick->isMatchedWith4OrMoreBricks = true;
    brick->hasBody = brick->hasBigBody = false;  // the new blaster is made of them
    Look().OnBrick(*brick, BrickEvent::BODY_GATHERED, int(earned));
  }

  // The first time ever, a lesson explains the shape.
  const auto& seen = PlayerPrefsManager::state;
  const bool known[] = {true,  // the L has no such lesson
                        seen.firstTimeCombinationZ,
                        seen.firstTimeCombinationT,
                        seen.firstTimeCombinationI,
                        seen.firstTimeCombinationO,
                        seen.firstTimeCombination5};
  if (hasTutorial || gameState != GameState::TOUCH || progressState.worldLevelId < 1) return;
  if (group.bricks.size() >= bricks.size() || known[int(shape)]) return;  // the last group wins: another time
  newShape.clear();
  for (auto& brick : group.bricks) {
    newShape.push_back({float(brick->x), -float(brick->y)});
    if (brick->isBlaster != BoosterType::WILD_BRICK) newShapeColor = ColorOfBrick(*brick);
  }
  tutorial = 7 + int(shape);
  gameState = GameState::TUTORIAL;
  tutorialPause = 1;
  tutorialStep = 1;
}
