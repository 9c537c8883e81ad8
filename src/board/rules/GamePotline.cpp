#include "board/GamePotline.h"

#include "board/BoardLook.h"
#include "board/GameControl.h"
#include "board/LevelScreen.h"
#include "data/LevelStake.h"
#include "data/state/LevelState.h"
#include "data/state/LooksState.h"
#include "fx/Effect.h"
#include "fx/FxLanguage.h"

static const Register<GamePotline> type;

// Three visible slots, and the entry behind them. A brick on its way to slot i moves at speed / nextSpeed[i].
static constexpr GamePotline::Slot slots[] = {
    {{0, -0.4f}, 1}, {{1.05f, 0}, 0.8f}, {{2, 0}, 0.8f}, {{2.1f, 0}, 0.01f}};
static constexpr float nextSpeed[] = {1, 1.1f, 10, 10};
static constexpr int VisibleNext = 3;

GamePotline::Slot GamePotline::GetPosition(int id) { return slots[id >= 0 && id < 3 ? id : 3]; }

void GamePotline::OnCreate() {
  if (!Instance.Claim(*this)) return;
  if (!rt) rt = Owner();
}

// False: there is none in the list.
static bool TakeOne(std::vector<BoosterType>& list, BoosterType booster) {
  auto found = std::ranges::find(list, booster);
  if (found == list.end()) return false;
  list.erase(found);
  return true;
}

void GamePotline::Clear() {
  std::vector<BoosterType> paid = paidBoosters, kept;
  for (auto& next : nextList) {
    if (TakeOne(paid, next.isBlaster)) kept.push_back(next.isBlaster);
    if (next.rt) Destroy(next.rt);
  }
  potlineToBlast.insert(potlineToBlast.begin(), kept.begin(), kept.end());
  nextList.clear();
}

int GamePotline::StartMoves(const Level& level) {
  return levelState.isLevelExtra && level.pot > 41 && level.num % 5 != 0 ? level.pot - 2 : level.pot;
}

void GamePotline::Init(bool setPot) {
  board = GameControl::Instance;
  if (setPot) pot = StartMoves(*levelState.currentLevel);
  Clear();
  const LevelData& part = *levelState.currentLevelPart;
  potlineString = part.next;
  potlineForcedCount = std::max(0, int(potlineString.size()) - VisibleNext);
  SetValidColors(part.colorString);
  isMoving = isPotting = isUndoing = false;
  for (int i = 0; i < VisibleNext; i++) CreateNewNext(true, false);
  if (infiniteOb) infiniteOb->SetActive(board->isLevelBonus);
  if (movesTx) movesTx->Owner()->SetActive(!board->isLevelBonus);
  SetPotValue(0, false);
}

// ---- Colours to come

void GamePotline::SetNewValidColors(const std::string& colors) {
  if (colors == validColorsString) return;
  SetValidColors(colors);
  potlineString.clear();
  potlineForcedCount = 0;
  if (colors.size() > 1) board->ResetDynamicPotline();
}

void GamePotline::SetPotline(const std::string& potline) {
  if (!potline.empty())
    potlineString = potline;
  else if (potlineString.empty())
    potlineString = GetPotlineFromValidColors();
}

std::string GamePotline::GetPotlineFromValidColors() {
  std::string colors = validColorsString;
  int last = int(colors.size()) - 1;
  if (last < 2) return colors;
  for (int i = 0; i < 8; i++) {
    std::size_t a = std::size_t(board->chance.Range(0, last));
    std::swap(colors[a], colors[std::size_t(board->chance.Range(0, last))]);
  }
  return colors;
}

std::vector<int> GamePotline::GetValidBrickColours() const {
  std::vector<int> colours;
  for (char c : validColorsString) colours.push_back(c - '0');
  return colours;
}

void GamePotline::CheckRemoveColorsFromNext() {
  int index = 0;
  for (int check = 0; check < VisibleNext && index < int(nextList.size()); check++) {
    Next& next = nextList[std::size_t(index)];
    if (!next.IsPlain() || IsValidColor(next.digits)) {
      index++;
      continue;
    }
    board->Look().NextReplaced(next);
    BoosterType booster = std::exchange(next.isBlaster, BoosterType::NONE);
    SetBlasterToNext(booster, true, -1);
    Remove(index);
    isMoving = true;
    CreateNewNext(false, false);
  }
}

// ---- The line moves on

void GamePotline::CreateNewNext(bool instantlyOnPlace, bool randomColor) {
  Next next;
  if (randomColor) {
    const std::string& colors = levelState.currentLevelPart->colorString;
    next.digits = colors.empty() ? board->chance.Range(1, 5)
                                 : colors[std::size_t(board->chance.Range(0, int(colors.size()) - 1))] - '0';
  } else {
    if (potlineString.empty()) SetPotline("");
    char entry = potlineString.empty() ? '1' : potlineString.front();
    potlineString.erase(0, 1);
    if (std::string_view("0glvx").find(entry) != std::string_view::npos)
      entry = '1';  // no brick by themselves
    if (entry >= '0' && entry <= '9') {
      next.digits = entry - '0';
      board->SetColorLastTimeThrownCount(next.digits);
    } else {
      next.alphas = entry;
    }
  }
  int index = int(nextList.size());
  auto [place, scale] = GetPosition(instantlyOnPlace ? index : index + 1);
  next.place = place;
  next.size = scale;
  next.rt = nextPrefab ? Instantiate(nextPrefab, rt) : NewObject("Next", rt);
  next.rt->SetFirst();
  nextList.push_back(std::move(next));
  Show(nextList.back());
  board->Look().NextMade(nextList.back());
  if (!potlineToBlast.empty() && nextList.back().IsPlain()) {
    BoosterType booster = potlineToBlast.front();
    potlineToBlast.erase(potlineToBlast.begin());
    SetBlasterToNext(booster, false, index);
  }
  isMoving = true;
  pause = board->gameState == GameState::LEVEL_COMPLETED ? 0 : 0.1f;
}

void GamePotline::Remove(int index) {
  Next& next = nextList[std::size_t(index)];
  if (next.rt) Destroy(next.rt);
  nextList.erase(nextList.begin() + index);
}

static int CountFlights(const Ref<GameControl>& board, bool (BoardFlight::*which)() const) {
  if (!board) return 0;
  return int(std::ranges::count_if(board->Flights(), [which](auto& f) { return !f->over && (*f.*which)(); }));
}

int GamePotline::BoostersHomming() const { return CountFlights(board, &BoardFlight::HoldsThrows); }
int GamePotline::HommingToPotCount() const { return CountFlights(board, &BoardFlight::BringsBrick); }

bool GamePotline::CanThrow() const {
  return !isMoving && pot > 0 && !nextList.empty() && BoostersHomming() == 0 &&
         !(board->isLevelBonus && board->Screen().BonusTimeIsUp());
}

bool GamePotline::DropNext(int column, int row) {
  if (!CanThrow() || board->BrickAt(column, row)) return false;
  // A record is taken only at rest, and before anything changes.
  if (board->ActiveBricks() < 1 && HommingToPotCount() < 1) {
    board->undoList.push_back(board->TakeUndo());
    Vec2 cell = board->CellOnScreen(column, row);
    board->UndoNextPosition(cell - Place);
  }
  Next thrown = nextList.front();
  TakeOne(paidBoosters, thrown.isBlaster);
  auto brick =
      board->CreateBrick(column, row, thrown.digits, thrown.alphas, SpawnType::POT, thrown.isBlaster);
  // The feed looks at the board while the thrown brick still counts as the first next one.
  if (brick) board->CheckForNewDynamicPotline(*brick);
  LevelStake::Forfeit();
  isMoving = firstDropDone = true;
  Remove(0);
  potlineForcedCount = std::max(0, potlineForcedCount - 1);
  SetPotValue(-1, false);
  CreateNewNext(false, false);
  board->ClearAssistantBrick();
  return true;
}

bool GamePotline::DropNextOnLevelClear() {
  if (!CanThrow()) return false;
  board->Look().OnBoard(BoardEvent::LINE_STOPPED_BURNING);
  board->Look().NextFell(nextList.front());
  Remove(0);
  SetPotValue(-1, false);
  CreateNewNext(false, true);
  return true;
}

void GamePotline::SetPotValue(int inc, bool addToUndo) {
  if (board->isLevelBonus) return;
  pot += inc;
  if (movesTx) movesTx->SetText(pot);
  if (addToUndo) board->UndoAddBuyMovesToAll(inc);
  if (inc <= 0) return;
  board->MovesAdded();
  board->Look().OnBoard(BoardEvent::MOVES_GAINED);
}

// The third next brick goes back into the text, and its booster to those that wait (also "none", to keep the
// order).
void GamePotline::potterNext(int color, Vec2 position, BoosterType booster) {
  isPotting = isMoving = true;
  if (std::exchange(isUndoing, false)) nextList.front().tilt = 0;
  if (int(nextList.size()) >= VisibleNext) {
    const Next& last = nextList[VisibleNext - 1];
    potlineToBlast.insert(potlineToBlast.begin(), last.isBlaster);
    potlineString.insert(0, last.Entry());
    potlineForcedCount++;
    Remove(VisibleNext - 1);
  }
  if (color <= 5 && !IsValidColor(color) && !validColorsString.empty())
    color = validColorsString[std::size_t(board->chance.Range(0, ValidColorsNumber() - 1))] - '0';
  Next next;
  next.digits = color;
  next.isBlaster = booster;
  next.place = position - Place;
  next.rt = nextPrefab ? Instantiate(nextPrefab, rt) : NewObject("Next", rt);
  nextList.insert(nextList.begin(), std::move(next));
  Show(nextList.front());
  board->Look().NextMade(nextList.front());
  if (booster != BoosterType::NONE) SetBlasterSprite(0, true);
  lerp = 0;
  SetPotValue(1, false);
}

void GamePotline::undoNext(Vec2 undoNextPosition_, int pot_) {
  isMoving = isUndoing = true;
  isPotting = false;
  pause = 0;
  pot = pot_;
  undoNextPosition = undoNextPosition_;
  SetPotValue(0, false);
  lerp = 1;
  dAngle = 2 * undoNextPosition.x;
  if (!nextList.empty()) nextList.front().rt->SetLast();
}

// ---- Boosters on next bricks

void GamePotline::SetBlasterToNext(BoosterType booster, bool checkValidColor, int id) {
  if (booster == BoosterType::NONE) return;
  board->Look().OnBoard(BoardEvent::LINE_STOPPED_BURNING);
  auto carries = [&](const Next& next) {
    return next.isBlaster == BoosterType::NONE && next.IsPlain() &&
           (!checkValidColor || IsValidColor(next.digits));
  };
  bool chosen = id >= 0;
  if (!chosen) id = int(std::find_if(nextList.begin(), nextList.end(), carries) - nextList.begin());
  if (id >= int(nextList.size()) || nextList[std::size_t(id)].isBlaster != BoosterType::NONE) {
    potlineToBlast.push_back(booster);
    return;
  }
  nextList[std::size_t(id)].isBlaster = booster;
  SetBlasterSprite(id, !chosen);
}

int GamePotline::GetSetFirstNextListIdNotBlaster(BoosterType booster, bool setIt) {
  for (int i = 0; i < int(nextList.size()); i++) {
    Next& next = nextList[std::size_t(i)];
    if (next.isBlaster != BoosterType::NONE || !next.IsPlain()) continue;
    if (setIt) next.isBlaster = booster;  // it shows on arrival
    return i;
  }
  if (setIt) potlineToBlast.push_back(booster);
  return -1;
}

void GamePotline::SetBlasterSpritesOnNextList() {
  for (int i = 0; i < int(nextList.size()); i++)
    if (nextList[std::size_t(i)].isBlaster != BoosterType::NONE && !nextList[std::size_t(i)].blasterSpriteOn)
      return SetBlasterSprite(i, true);
}

void GamePotline::SetBlasterSprite(int i, bool fx) {
  Next& next = nextList[std::size_t(i)];
  if (!next.IsPlain()) return;
  next.blasterSpriteOn = next.isBlaster != BoosterType::NONE;
  board->Look().NextChanged(next, fx);
}

// ---- Movement

void GamePotline::Show(Next& next) {
  next.rt->position = next.place;
  next.rt->size = looksState.size * next.size;
  next.rt->angle = next.tilt;
}

void GamePotline::Step(float dt) {
  if (!isMoving) return;
  if (pause > 0) {
    pause -= dt;
    return;
  }
  if (isPotting)
    PushIn(dt);
  else if (isUndoing)
    UndoReturn(dt);
  else
    Slide(dt);
  for (auto& next : nextList) Show(next);
}

// Full size in the first slot, smaller to the right.
static float SizeAt(float x) { return 1 - std::clamp(0.2f * x, 0.0f, 0.2f); }

void GamePotline::PushIn(float dt) {
  lerp = std::min(1.0f, lerp + 20 * dt);
  for (int i = 0; i < int(nextList.size()); i++) {
    Next& next = nextList[std::size_t(i)];
    next.place = Lerp(next.place, GetPosition(i).place, lerp);
    next.size = SizeAt(next.place.x);
  }
  if (lerp >= 1) isPotting = isMoving = false;
}

// The thrown brick flies back from its cell; the others move on by one slot.
void GamePotline::UndoReturn(float dt) {
  lerp = std::max(0.0f, lerp - 3 * dt);
  for (int i = 0; i < int(nextList.size()); i++) {
    Next& next = nextList[std::size_t(i)];
    Vec2 slot = GetPosition(i).place;
    if (i == 0) {
      next.place = {Lerp(slot.x, undoNextPosition.x, std::min(1.0f, lerp * 1.1f)),
                    Lerp(slot.y, undoNextPosition.y, lerp * lerp)};
      next.tilt = Sin(lerp * 180) * dAngle;
      next.size = 1;
    } else {
      next.place = MoveTowards(next.place, slot, speed / nextSpeed[std::min(i, 3) - 1] * dt);
      next.size = SizeAt(next.place.x);
    }
  }
  if (lerp <= 0) isMoving = isUndoing = false;
}

void GamePotline::Slide(float dt) {
  isMoving = false;
  for (int i = 0; i < int(nextList.size()); i++) {
    Next& next = nextList[std::size_t(i)];
    auto [slot, scale] = GetPosition(i);
    auto [behind, behindScale] = GetPosition(i + 1);
    next.place = MoveTowards(next.place, slot, speed / nextSpeed[std::min(i, 3)] * dt);
    if (std::abs(next.place.x - slot.x) <= 0.001f)
      next.place = slot;
    else
      isMoving = true;
    next.size = behind.x > slot.x
                    ? Lerp(scale, behindScale, Clamp01((next.place.x - slot.x) / (behind.x - slot.x)))
                    : scale;
  }
}

void GamePotline::Bind(Fields& f) {
  f("nextPrefab", nextPrefab)("rt", rt)("potlineTabRt", potlineTabRt)("movesTx", movesTx);
  f("infiniteOb", infiniteOb)("BombFuse", BombFuse)("speed", speed);
}
