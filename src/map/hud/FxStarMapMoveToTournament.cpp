#include "map/FxStarMapMoveToTournament.h"

#include "events/UITournamentButton.h"
#include "fx/AtlasGUI2.h"
#include "fx/GeneralFx.h"
#include "fx/Sounds.h"
#include "map/MapGUI.h"

static const Register<FxStarMapMoveToTournament> type;

void FxStarMapMoveToTournament::Init() {
  MapGUI::Instance->tournamentButton->ProgramRankChange();
  StartRoutine(Fly());
}

Routine FxStarMapMoveToTournament::Fly() {
  const Vec2 start = rt->WorldPosition(), raised = start + Vec2(0, 0.1f);
  const float small = rt->scale.x;
  for (float lerp = 0, speed = 4; lerp < 1; speed -= 3 * Time::Delta()) {
    co_await NextFrame();
    lerp = std::min(lerp + speed * Time::Delta(), 1.0f);
    rt->SetWorldPosition(Lerp(start, raised, lerp));
    SetScale(Lerp(small, 1.0f, lerp * lerp * lerp));
  }
  co_await Seconds(0.5f);

  const Vec2 aim = MapGUI::Instance->tournamentButton->Owner()->WorldPosition() + Vec2(0, 0.4f);
  for (float lerp = 0; lerp < 1;) {
    co_await NextFrame();
    lerp = std::min(lerp + 2 * Time::Delta(), 1.0f);
    rt->SetWorldPosition(Lerp(raised, aim, lerp * lerp * lerp));
    SetScale(Lerp(1.0f, 0.25f, lerp * lerp * lerp));
  }
  if (Sounds::Instance) Sounds::Instance->Play_Game_Win_Star(0);
  auto hud = MapGUI::Instance->Owner();
  GeneralFx::Wave(hud, aim, {}, AtlasGUI2::state.sprHaloBlast, 0.5f, 1.5f, 5);
  GeneralFx::RazireStars(hud, aim, {}, AtlasGUI2::state.sprStarWhite, 2, 0.3f, 0.25f, 1, 0.5f, true);
  DestroyElement();
}
