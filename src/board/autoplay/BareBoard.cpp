#include "board/autoplay/BareBoard.h"

#include "data/state/LevelState.h"
#include "engine/Engine.h"
#include "engine/Time.h"
#include "messages/Level.h"
#include "messages/Streak.h"

static const Register<BareScreen> type;

// ---- BareScreen

void BareScreen::OnUpdate() {
  if (bonusRuns) bonusTime -= Time::Delta();
  if (std::exchange(skip, false)) GameControl::Instance->TouchScreenLevelClear();
}

// ---- BareBoard

BareBoard::BareBoard(std::shared_ptr<Level> level, std::uint64_t seed) {
  levelState.currentLevel = level;
  root = NewObject("Board");
  screen = root->Add<BareScreen>();
  line = root->Add<GamePotline>();
  board = root->Add<GameControl>();
  board->chance = Random(seed);
  board->_inGameMessageBus = LazySLV<IMessageHub>(hub);
  hub.Subscribe<MatchMadeMessage>(*this, [this](const MatchMadeMessage& m) {
    moves.push_back({m.Match, m.MatchesMade});
  });
  hub.Subscribe<ShowLevelOutOfMoves>(
      *this, [this](const ShowLevelOutOfMoves&) { screen->end = BareScreen::End::OUT_OF_MOVES; });
}

BareBoard::~BareBoard() { Destroy(root); }

void BareBoard::Run(float seconds) {
  for (int frames = int(std::lround(seconds * 60)); frames > 0; frames--) Engine::Get().Frame(1.0 / 60);
}

bool BareBoard::Quiet() const {
  return board->AcceptsTap() && board->Rests() && !board->checkForMatches &&
         board->RiseAndDropRising() == 0 && line->HommingToPotCount() == 0 && board->Flights().empty();
}

bool BareBoard::Settle(float seconds) {
  for (int frames = int(seconds * 60); frames > 0; frames--) {
    if (Quiet() || screen->end != BareScreen::End::NONE) return true;
    Engine::Get().Frame(1.0 / 60);
  }
  return false;
}

std::string BareBoard::Fault() const {
  for (auto& cell : board->gameCells)
    if (cell.gbc && !cell.gbc->Covers(cell.x, cell.y))
      return fmt::format("cell {},{} names a brick that stands at {},{}", cell.x, cell.y, cell.gbc->x,
                         cell.gbc->y);
  for (auto& brick : board->Bricks()) {
    if (!brick) continue;
    auto [width, height] = SizeOf(brick->bigBoyType);
    if (brick->isBigBoy && !brick->HasPieces()) continue;  // broken: its pieces have the cells
    for (int x = brick->x; x < brick->x + width; x++)
      for (int y = brick->y; y < brick->y + height; y++)
        if (board->gameCells.Has(x, y) && !(board->BrickAt(x, y) == brick))
          return fmt::format("the brick at {},{} is not in cell {},{}", brick->x, brick->y, x, y);
  }
  return {};
}
