// The invitation to a new star tournament, with the player's league among the seven. It joins nothing: the
// manager does that as soon as the player has a name.
#include "events/JoinTournamentOpening.h"
#include "events/tournament/LeagueLook.h"
#include "events/tournament/TournamentButton.h"
#include "events/tournament/UITournamentInfo.h"
#include "map/Map.h"
#include "map/MapGUI.h"
#include "social/PlayerName.h"

namespace {

class UIJoinTournament final : public UIPopupWindow {
 public:
  void Open(float delay, const PopupArgs& args) override {
    Get<LeagueLook>()->Show();
    UIPopupWindow::Open(delay, args);
    if (const auto* opening = args.As<JoinTournamentOpening>(); opening && opening->playSound) ClickSound();
    if (MapGUI::Instance) MapGUI::Instance->StarTournamentPopupSeen();
  }

  void Bind(Fields& f) override {
    UIPopupWindow::Bind(f);
    f("OnContinueButton", &UIJoinTournament::OnContinueButton);
    f("OnDetailsButton", &UIJoinTournament::OnDetailsButton);
  }

 private:
  void OnContinueButton() {
    if (!IsOpen()) return;
    if (MapGUI::Instance)
      if (auto button = MapGUI::Instance->tournamentButton.As<TournamentButton>()) button->ResetCurrentRank();
    ClickSound();
    Close();
    if (Map::Instance) PlayerName::Fetch({*Map::Instance, &Map::OpenSetNamePopUp});
  }

  void OnDetailsButton() { UITournamentInfo::OpenInPlaceOf(*this); }
};
const Register<UIJoinTournament> type;

}  // namespace
