// Colour changers, and which colours the level still needs.
#include "board/GameControl.h"
#include "board/BoardLook.h"
#include "data/state/LevelState.h"

// ---- Colour changers take the next valid colour after every throw that matched

void GameControl::TriggerColourChangingBricks() {
  for (auto& brick : bricks)
    if (brick && brick->isColourChanger) {
      SetCCBricksColour(_gamePotline->GetValidBrickColours());
      StartRoutine(CheckStateToReduceColors());
      return;
    }
}

void GameControl::SetCCBricksColour(const std::vector<int>& availableColours) {
  if (availableColours.empty()) return;
  bool told = false;
  for (std::size_t i = 0; i < bricks.size(); i++) {
    auto* brick = bricks[i].Get();
    if (!brick || !brick->isColourChanger || (yOffset > 0 && brick->y >= yF)) continue;
    if (brick->color < 1)
      continue;  // a ring over a bubble, a jar or a simon brick: those digits are its content
    auto now = std::find(availableColours.begin(), availableColours.end(), brick->color);
    int next = now == availableColours.end() || now + 1 == availableColours.end() ? availableColours.front()
                                                                                  : now[1];
    if (!std::exchange(told, true)) Look().OnBoard(BoardEvent::COLOURS_CHANGED);
    brick->SetCCBrickColour(next);
  }
}

// ---- The line draws only colours that the rest of the part needs

Routine GameControl::CheckStateToReduceColors() {
  if (levelCompleted || _gamePotline->potlineForcedCount > 0) co_return;
  if (_gamePotline->HommingToPotCount() > 0)
    co_await Until([this] { return _gamePotline->HommingToPotCount() < 1; });
  _gamePotline->SetNewValidColors(ColorsStillNeeded());
  if (yI == yOffset) _gamePotline->CheckRemoveColorsFromNext();
}

// Ascending, one digit each. The more obstacles, the more colours are kept, up to the part's own minimum.
std::string GameControl::ColorsStillNeeded() const {
  const LevelData& part = *levelState.currentLevelPart;
  bool needed[10] = {};
  int obstacles = 0;
  auto isColor = [](int c) { return c >= 1 && c <= 5; };

  for (int x = 0; x < w; x++)
    for (int y = yF - 1; y >= yI; y--) {
      auto* brick = gameCells(x, y).gbc.Get();
      if (!brick) continue;
      bool counted = true;
      for (int c :
           {brick->isWoodFull ? 0 : brick->color, brick->bigBoyColor, brick->whiteColor, brick->balloonColor})
        if (isColor(c)) {
          needed[c] = true;
          counted = false;
          break;
        }
      obstacles += counted;
      if (brick->multiBricks.empty() && !brick->isBubble && !brick->isSimon) continue;
      for (int rest = brick->digits; rest > 0; rest /= 10) {
        if (isColor(rest % 10))
          needed[rest % 10] = true;
        else if (!std::exchange(counted, true))
          obstacles++;
      }
    }
  auto count = [&](const GameRiseAndDrop& item) {
    if (isColor(item.color))
      needed[item.color] = true;
    else
      obstacles++;
  };
  for (auto& queue : riseAndDropList)
    for (auto& item : queue) count(*item);
  for (auto& item : rising)
    if (item->column < 0) count(*item);
  if (yI < yOffset)
    for (const Next& next : _gamePotline->nextList)
      if (next.IsPlain()) needed[next.digits] = true;

  int minimum = part.minColors >= 2 ? std::clamp(std::min(obstacles / 10, 4) + 1, 1, part.minColors) : 1;
  auto keep = [&](int c) {
    if (std::count(needed + 1, needed + 6, true) < minimum) needed[c] = true;
  };
  for (const Next& next : _gamePotline->nextList)
    if (next.IsPlain()) keep(next.digits);
  for (int c = 1; c <= 5; c++)
    if (part.colorCount[std::size_t(c)] > 0) keep(c);
  for (int c = 1; c <= 5; c++) keep(c);

  std::string colors;
  for (int c = 1; c <= 5; c++)
    if (needed[c]) colors += char('0' + c);
  return colors;
}
