#include "game/SelfPlay.h"

#include <fmt/format.h>

#include "board/GameControl.h"
#include "engine/Driver.h"
#include "engine/Files.h"
#include "engine/Input.h"
#include "engine/Widgets.h"
#include "map/Map.h"

bool Newcomer::PlaysUntil(const std::function<bool()>& there, double seconds) {
  for (double spent = 0, pause; spent < seconds; spent += pause) {
    if (there()) return true;
    pause = TapButton() ? 0.7 : Throw() ? 0.3 : 0.1;
    play.Play(pause);
  }
  return there();
}

bool Newcomer::Sees(std::string_view name) const {
  auto button = play.Find(name);
  auto works = button ? button->Get<Button>() : nullptr;
  if (!works || !works->interactable) return false;
  const Vec2 place = button->WorldArea().Center(), half = Engine::Get().ViewSize() * 0.5f;
  if (std::abs(place.x) > half.x || std::abs(place.y) > half.y) return false;
  auto hits = Input::RaycastAll(place);
  return !hits.empty() && hits.front().object->GetInParents<Button>() == works;
}

bool Newcomer::TapButton() {
  for (auto name : {"TapAnywhere", "NewsTap", "GDPR/Accept", "CCPA/Decline", "Title/Play", "TabNotes/Continue",
                    "UIRewardPopUp/Claim", "DailyCalendarNew/Claim", "DoubleUpRewardPopup/Close",
                    "TabDoor/Okay", "TabDoor/PlayBonus", "TabDoor/ResultButton", "TabLevelInfoPlay/Play",
                    "TabGameLevelInfoVictory/Continue", "TabCoinStoreCoinOffer/Close"})
    if (Sees(name)) return play.Tap(name), true;
  return false;
}

// Only when all has come to rest: a brick thrown into the last blast would remain.
bool Newcomer::Throw() {
  auto board = Ref<GameControl>(GameControl::Instance);
  if (!board || !board->AcceptsTap() || !board->Rests() || board->checkForMatches || !board->Flights().empty())
    return false;
  const int column = board->lockedColumn >= 0 ? board->lockedColumn : player.ChooseColumn(*board);
  play.Tap(board->CellOnScreen(column, board->yI + 4));
  return true;
}

std::vector<std::string> PlayByItself(Driver& driver, const std::string& folder) {
  Newcomer player(driver);
  const std::function<bool()> moments[] = {
      [&] { return player.Sees("Title/Play"); },
      [] { return Map::Instance && Map::Instance->dragActive; },
      [] { return GameControl::Instance && GameControl::Instance->AcceptsTap(); },
      [&] { return player.Sees("TabGameLevelInfoVictory/Continue"); },
  };
  std::vector<std::string> saved;
  Files::MakeFolder(folder);
  for (auto& moment : moments) {
    player.PlaysUntil(moment, 120);
    driver.Play(1);  // what opens has opened
    saved.push_back(fmt::format("{}/play-{}.png", folder, saved.size() + 1));
    driver.SavePicture(saved.back());
  }
  return saved;
}
