#include "game/SelfPlay.h"

#include <fmt/format.h>

#include "board/GameControl.h"
#include "data/PlayerPrefsManager.h"
#include "engine/Driver.h"
#include "engine/Files.h"
#include "engine/Input.h"
#include "engine/Widgets.h"
#include "level/GameBottomPanel.h"
#include "map/Map.h"

bool Newcomer::PlaysUntil(const std::function<bool()>& there, double seconds) {
  // What is not his usual way he tries only when nothing else has turned up for so long.
  constexpr double BeforeLeaving = 1.5, BeforeTheNextLevel = 3;
  idle = 0;
  for (double spent = 0, pause; spent < seconds; spent += pause) {
    if (there()) return true;
    const bool tapped = TapButton() || FollowTheHand() || (idle > BeforeLeaving && LeaveWindow()) ||
                        (idle > BeforeTheNextLevel && GoOnAlongTheMap());
    const bool threw = !tapped && Throw();
    pause = tapped ? 0.7 : threw ? 0.3 : 0.1;
    idle = tapped || threw ? 0 : idle + pause;
    play.Play(pause);
  }
  return there();
}

bool Newcomer::Sees(std::string_view name) const { return Reaches(play.Find(name)); }

bool Newcomer::Reaches(const Ref<SceneObject>& button) const {
  auto works = button ? button->Get<Button>() : nullptr;
  if (!works || !works->interactable) return false;
  const Vec2 place = button->WorldArea().Center(), half = Engine::Get().ViewSize() * 0.5f;
  if (std::abs(place.x) > half.x || std::abs(place.y) > half.y) return false;
  auto hits = Input::RaycastAll(place);
  return !hits.empty() && hits.front().object->GetInParents<Button>() == works;
}

bool Newcomer::TapButton() {
  for (auto name :
       {"TapAnywhere", "NewsTap", "GDPR/Accept", "CCPA/Decline", "Title/Play", "TabNotes/Continue",
        "UIRewardPopUp/Claim", "DailyCalendarNew/Claim", "DoubleUpRewardPopup/Close", "TabDoor/Okay",
        "TabDoor/PlayBonus", "TabDoor/ResultButton", "TabLevelInfoPlay/Play", "TabLevelInfoPlay/PlayLeft",
        "TabGameLevelInfoVictory/Continue", "TabCoinStoreCoinOffer/Close", "OfferYes"})
    if (Sees(name)) return play.Tap(name), true;
  return false;
}

// The game goes on only with that tap: on the booster of a lesson, on the full chest of a monument.
bool Newcomer::FollowTheHand() {
  if (auto& board = GameControl::Instance; board && board->tutorialPressBooster)
    return play.Tap(GameBottomPanel::Instance->GetButtonPosition(board->WaitingForBoosterType)), true;
  return TapButtonOf("FullChest");
}

bool Newcomer::TapButtonOf(std::string_view sign) {
  auto shown = play.Find(sign);
  auto button = shown ? shown->GetInParents<Button>() : nullptr;
  if (!button || !Reaches(button->Owner())) return false;
  return play.Tap(button->Owner()->WorldArea().Center()), true;
}

// Whichever is on top, by the first of the buttons that windows have for it.
bool Newcomer::LeaveWindow() {
  if (Sees("UISetName/Close") && !Sees("UISetName/Done")) play.Type("Robin");
  const auto buttons = FindAll<Button>();
  for (std::string_view name :
       {"Claim", "Collect", "Done", "Continue", "Great", "Okay", "Stay", "StartOver", "Close"})
    for (auto& button : buttons)
      if (button->Owner()->name == name && Reaches(button->Owner()))
        return play.Tap(button->Owner()->WorldArea().Center()), true;
  return TapButtonOf("DailyCalendarNew/Offer");  // one of a day's two prizes
}

bool Newcomer::GoOnAlongTheMap() {
  if (!Map::Instance || !Map::Instance->dragActive) return false;
  const auto& newest = Map::Instance->lastLevel;
  std::string way = newest ? fmt::format("Level{}", newest->num) : "PlayExtra";
  if (PlayerPrefsManager::state.gameOnBonusLevelId > 0) way = "Door/Wings";
  if (!Sees(way)) return false;
  return play.Tap(way), true;
}

// Only when all has come to rest: a brick thrown into the last blast would remain.
bool Newcomer::Throw() {
  auto board = Ref<GameControl>(GameControl::Instance);
  if (!board || !board->AcceptsTap() || !board->Rests() || board->checkForMatches ||
      !board->Flights().empty())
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
