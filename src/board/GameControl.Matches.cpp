// What happens when three bricks touch.
//
//   A brick lands, or one is removed       -> checkForMatches is raised
//   Nothing on the board moves any more    -> CheckForMatches runs one match pass, in its fixed order
//   SearchForMatches                       -> finds the groups, scores them, makes blasters of groups of four
//   SetHits (GameControl.Hits.cpp)         -> decides at once who is hit, now or a moment later
//   GameBrickControl.Hits.cpp              -> each hit strips one layer; what is empty goes, bricks above fall
//   A quarter of a second later            -> checkForMatches is raised again: the cascade goes on
//
// A player may throw during all this. A brick still in its throw doesn't hold a pass back.
#include "board/BoardLook.h"
#include "board/GameControl.h"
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

// ---- Which bricks match

bool Contains(const std::vector<Ref<GameBrickControl>>& list, const GameBrickControl& brick) {
  for (auto& b : list)
    if (b.Get() == &brick) return true;
  return false;
}

int GameControl::ColorOfBrick(const GameBrickControl& brick) {
  if (!brick.IsFree()) return -1;
  return brick.color > 0 ? brick.color : brick.bigBoyColor > 0 ? brick.bigBoyColor : -1;
}

// A wild brick joins in any state, even in flight.
bool GameControl::CombinableColor(const GameBrickControl& brick, int color) {
  return brick.isBlaster == BoosterType::WILD_BRICK || (brick.IsFree() && brick.CountsAsColor(color));
}

namespace {

// One search through the window. It reads bricks and changes nothing.
class GroupSearch {
 public:
  explicit GroupSearch(const GameControl& board) : board(board), checked(board.w, board.yF - board.yI) {}

  std::vector<MatchGroup> Run() {
    for (int y = board.yI; y < board.yF; y++)
      for (int x = 0; x < board.w; x++)
        if (auto* brick = board.gameCells(x, y).gbc.Get()) StartAt(*brick, x, y);
    for (int y = board.yI; y < board.yF; y++)
      for (int x = 0; x < board.w; x++)
        if (auto* brick = board.gameCells(x, y).gbc.Get()) LoneBooster(*brick);
    return std::move(found);
  }

 private:
  // Colours: three and more, or two boosters of one colour.
  void StartAt(GameBrickControl& brick, int x, int y) {
    startX = x, startY = y;
    if (IsRainbow(brick.isBlaster)) {
      if (!brick.IsAnActiveBrick() && !brick.dropFromPot)
        found.push_back({{Ref<GameBrickControl>(brick)}, 0});
      return;
    }
    int color = GameControl::ColorOfBrick(brick);
    if (color < 1 || color > 5) return;
    bool seenBefore = checked(x, y - board.yI);
    group = {};
    Grow(brick, x, y, color);
    int wilds = 0;
    bool allBoosters = true, blaster = false;
    for (auto& b : group.bricks) {
      bool wild = b->isBlaster == BoosterType::WILD_BRICK;
      wilds += wild;
      allBoosters &= b->isBlaster != BoosterType::NONE;
      blaster |= b->isBlaster != BoosterType::NONE && !wild;
    }
    int size = int(group.bricks.size());
    if (size < 2 || (size == 2 && !(allBoosters && blaster))) return;
    if (wilds == size && seenBefore)
      return;  // wild bricks alone are one match, whichever of them it is found from
    group.wilds = wilds;
    found.push_back(std::move(group));
  }

  // A brick belongs to the first group that reaches it, but a wild brick to every group it touches.
  void Grow(GameBrickControl& brick, int x, int y, int color) {
    bool wild = brick.isBlaster == BoosterType::WILD_BRICK;
    if (checked(x, y - board.yI) && !wild) return;
    if (brick.isBubble || brick.isBlaster == BoosterType::RAINBOW_COL_BLASTER ||
        brick.isBlaster == BoosterType::RAINBOW_STAR_BLASTER)
      return;
    if (!group.Has(brick))
      group.bricks.push_back(Ref<GameBrickControl>(brick));
    else if (brick.bigBoyColor < 1)
      return;  // only a big brick is entered again, through its other cells
    checked(x, y - board.yI) = true;
    // A shield closes its sides in both directions.
    auto go = [&](int nx, int ny, Shield closed) {
      if (brick.ShieldType == closed) return;
      auto* next = board.BrickInWindow(nx, ny);
      if (next && next->ShieldType != closed && Joins(*next, nx, ny, color)) Grow(*next, nx, ny, color);
    };
    go(x, y - 1, Shield::Horizontal);
    go(x - 1, y, Shield::Vertical);
    go(x + 1, y, Shield::Vertical);
    go(x, y + 1, Shield::Horizontal);
  }

  // A rainbow blaster gives up its colour when its own turn comes.
  bool Joins(const GameBrickControl& brick, int x, int y, int color) const {
    if (IsRainbow(brick.isBlaster) && (y < startY || (y == startY && x < startX))) return false;
    return GameControl::CombinableColor(brick, color);
  }

  // Boosters that touch another booster of any colour, and finished simon bricks, match by themselves.
  void LoneBooster(GameBrickControl& brick) {
    if (brick.isBlaster == BoosterType::NONE || brick.isBlaster == BoosterType::WILD_BRICK) return;
    for (auto& g : found)
      if (g.Has(brick)) return;
    if (brick.isSimon ? brick.IsAnActiveBrick() || brick.dropFromPot : !brick.IsFree()) return;
    int x = brick.x, y = brick.y;
    if (brick.isSimon || Booster(x + 1, y) || Booster(x - 1, y) || Booster(x, y + 1) || Booster(x, y - 1))
      found.push_back({{Ref<GameBrickControl>(brick)}, 0});
  }
  bool Booster(int x, int y) const {
    auto* brick = board.BrickInWindow(x, y);
    return brick && brick->isBlaster != BoosterType::NONE && !brick->isSimon && brick->IsFree();
  }

  const GameControl& board;
  Grid<char> checked;
  std::vector<MatchGroup> found;
  MatchGroup group;
  int startX = 0, startY = 0;
};

}  // namespace

std::vector<MatchGroup> GameControl::FindMatches() const { return GroupSearch(*this).Run(); }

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

void GameControl::ScorePopup(int bricksWorth, Vec2 place, float delay) {
  int points = bricksWorth * looksState.brickDefaultScore;
  AddScore(points);
  Look().ScoreShown(points, place, delay);
}

// ---- Groups of four and more become a blaster

//   line, L           row blaster
//   T, square, skew   star blaster
//   five or more, or any group with a big brick   column blaster
BoosterType GameControl::BlasterOf(const MatchGroup& group, int& shape) const {
  enum { L, Z, T, I, O, FIVE };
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
  int shape = 0;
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
  const bool known[] = {true,
                        seen.firstTimeCombinationZ,
                        seen.firstTimeCombinationT,
                        seen.firstTimeCombinationI,
                        seen.firstTimeCombinationO,
                        seen.firstTimeCombination5};
  if (hasTutorial || gameState != GameState::TOUCH || shape == 0 || progressState.worldLevelId < 1)
    return;
  if (group.bricks.size() >= bricks.size() || known[shape]) return;  // the last group wins: another time
  newShape.clear();
  for (auto& brick : group.bricks) {
    newShape.push_back({float(brick->x), -float(brick->y)});
    if (brick->isBlaster != BoosterType::WILD_BRICK) newShapeColor = ColorOfBrick(*brick);
  }
  tutorial = 7 + shape;
  gameState = GameState::TUTORIAL;
  tutorialPause = 1;
  tutorialStep = 1;
}
