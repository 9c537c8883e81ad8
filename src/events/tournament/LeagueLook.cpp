#include "events/tournament/LeagueLook.h"

#include "data/state/SocialState.h"
#include "engine/Widgets.h"
#include "events/tournament/StarTournamentAssets.h"
#include "fx/FxLanguage.h"

static const Register<LeagueLook> type;

void LeagueLook::Bind(Fields& f) {
  f("leagueName", leagueName)("trophies", trophies)("trophyBases", trophyBases)("nameTags", nameTags);
  f("panels", panels)("playerInfoPanels", playerInfoPanels)("fillBars", fillBars)("positions", positions);
}

void LeagueLook::Show() {
  const StarTournamentLeagues league = socialState.currentLeague;
  const auto art = StarTournamentAssets::Load();
  const auto dress = [](const std::vector<Ref<Image>>& images, const SpriteRef& sprite) {
    for (auto& image : images) image->sprite = sprite;
  };
  dress(trophies, art->GetTrophySprite(league));
  dress(trophyBases, art->GetTrophyBaseSprite(league));
  dress(nameTags, art->GetNameTagSprite(league));
  dress(panels, art->GetPanelSprite(league));
  dress(playerInfoPanels, art->GetPlayerInfoPanelSprite(league));
  dress(fillBars, art->GetFillBarSprite(league));
  for (std::size_t i = 0; i < positions.size(); i++) positions[i]->SetActive(i == std::size_t(league));
  leagueName->Setup();
  leagueName->SetTagText(EnumName(league));
}
