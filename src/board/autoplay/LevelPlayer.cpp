#include "board/autoplay/LevelPlayer.h"

#include "engine/Engine.h"

PlayedLevel LevelPlayer::Play(std::shared_ptr<Level> level) {
  chance = Random(seed * 7919 + 13);
  BareBoard bare(level, Random(seed).Next());  // neighbouring seeds alone give one row of chance, shifted
  GameControl& board = *bare.board;
  PlayedLevel result;
  // Stuck: for ten seconds no tap was accepted and nothing has changed.
  float since = 0;
  auto last = std::tuple(0, 0, 0, 0, std::size_t(0), GameState::NONE);
  constexpr float frame = 1.0f / 60;
  for (;; result.seconds += frame) {
    Engine::Get().Frame(1.0 / 60);
    if (wild) Mischief(bare);
    if (bare.screen->end != BareScreen::End::NONE) break;
    auto now = std::tuple(board.score, board.yI, bare.line->pot, board.RiseAndDropTotal(),
                          board.Bricks().size(), board.gameState);
    since = board.AcceptsTap() || now != std::exchange(last, now) ? 0 : since + frame;
    if (since > 10 || result.seconds > patience) {
      result.stuck = fmt::format(
          "no end after {:.0f} s in {}: {} active, {} thrown, {} rising of {}, {} flights, line {}",
          result.seconds, EnumName(board.gameState), board.ActiveBricks(), board.ActivePotBricks(),
          board.RiseAndDropRising(), board.RiseAndDropTotal(), board.Flights().size(),
          bare.line->isMoving ? "moving" : "at rest");
      break;
    }
    bool ready = wild && chance.Chance(0.1f) ? board.AcceptsTap() : bare.Quiet();
    if (!ready) continue;
    int column = ChooseColumn(board);
    int before = bare.line->pot;
    board.TapColumn(column);
    result.moves += bare.line->pot < before;
  }
  if (result.stuck.empty()) result.stuck = bare.Fault();
  result.end = bare.screen->end;
  result.movesLeft = bare.line->pot;
  result.score = board.score;
  result.coins = bare.screen->coins;
  result.stars = result.Won() ? board.starBounds.StarsFor(result.score) : 0;
  return result;
}

// What a throw is worth beyond its match while there are bricks that only a blaster clears: groups of four
// are built and made, and a blaster is put where it reaches them.
static float WorthAgainstArmor(const GameControl& board, const Next& next, int x) {
  const auto here = board.Assess(x, next.digits);
  int armor = 0, others = 0;
  bool inRow = false, beside = false, inColumn = false;
  for (auto& brick : board.Bricks()) {
    if (!brick) continue;
    if (!brick->isArmor && !(brick->isBalloon && brick->balloonColor == 7)) {
      if (brick->isBlaster != BoosterType::NONE && next.isBlaster == BoosterType::NONE) return 0;
      others++;
      continue;
    }
    armor++;
    inRow |= brick->y == here.y;
    inColumn |= brick->x == x;
    beside |= std::abs(brick->x - x) <= 1 && std::abs(brick->y - here.y) <= 1;
  }
  if (armor == 0 || others > 8) return 0;
  if (next.isBlaster == BoosterType::ROW_BLASTER) return inRow ? 150 : 0;
  if (next.isBlaster == BoosterType::COL_BLASTER) return inColumn ? 150 : 0;
  if (next.isBlaster == BoosterType::STAR_BLASTER) return beside ? 150 : 0;
  if (here.matches == 2) return -150;
  for (int side : {x - 1, x + 1}) {
    if (here.matches > 2 || side < 0 || side >= board.w) continue;
    if (auto gap = board.Assess(side, next.digits); gap.y == here.y && gap.matches == 2) return 40;
  }
  return 0;
}

// The column where the next brick joins most; else where it prepares a match and buries nothing.
int LevelPlayer::ChooseColumn(const GameControl& board) {
  const GamePotline& line = *GamePotline::Instance;
  const Next& next = line.nextList[0];
  float best = -1e9f;
  int column = 0;
  for (int x = 0; x < board.w; x++) {
    auto here = board.Assess(x, next.digits);
    if (here.y < 0) continue;
    float worth = chance.Range(0.0f, 1.0f);
    float height = float(board.yF - here.y);  // of the stack, the new brick included
    bool wildBrick = next.isBlaster == BoosterType::WILD_BRICK;
    if (here.matches >= 2) {
      worth += 100 + 10 * float(here.matches) + 4 * float(here.walls);
    } else {
      worth += next.IsPlain() ? 12 * float(here.matches) : 0;
      // The brick after it may close a group here.
      if (line.nextList.size() > 1 && line.nextList[1].digits == next.digits)
        worth += 8 * float(here.matches);
      for (int color : line.GetValidBrickColours()) {
        if (color == next.digits && !wildBrick) continue;
        int buried = board.Assess(x, color).matches;
        worth += wildBrick && buried >= 2 ? 100 : -5 * float(buried);
      }
    }
    worth += WorthAgainstArmor(board, next, x);
    worth -= height * height * 0.5f;
    if (here.y == board.yI && here.matches < 2) worth -= 200;
    if (worth > best) best = worth, column = x;
  }
  return column;
}

// What players do at the worst moments.
void LevelPlayer::Mischief(BareBoard& bare) {
  GameControl& board = *bare.board;
  GamePotline& line = *bare.line;
  if (bare.screen->end == BareScreen::End::OUT_OF_MOVES && chance.Chance(0.5f)) {
    bare.screen->end = BareScreen::End::NONE;
    line.SetPotValue(5, true);
    board.ReduceCurrentSeed();
    board.ContinuePressed();
    if (chance.Chance(0.3f)) board.Locate(chance.Range(1, 2));
    return;
  }
  if (board.gameState != GameState::TOUCH || !chance.Chance(0.004f)) return;
  switch (chance.Range(0, 3)) {
    case 0:
      if (!board.undoList.empty()) board.StartUndo();
      break;
    case 1: board.BringWildBrick({2, -5}); break;
    default: board.PlayBoosterComet(BoosterType(chance.Range(2, 7)), {0, -5});
  }
}
