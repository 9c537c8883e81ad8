#include "events/tournament/StarTournamentAssets.h"

#include "framework/HybridDebug.h"

static const RegisterData<StarTournamentAssets> type;

void StarTournamentAssets::Bind(Fields& f) {
  f("trophies", trophies)("nameTags", nameTags)("panels", panels)("playerInfoPanel", playerInfoPanel);
  f("trophyBase", trophyBase)("fillBar", fillBar);
}

SpriteRef StarTournamentAssets::Of(StarTournamentLeagues league, const std::vector<SpriteRef>& sprites,
                                   const char* kind) {
  if (std::size_t(league) < sprites.size()) return sprites[std::size_t(league)];
  HybridDebug::Log(DebugLogType::Error,
                   "Getting star tournament {} sprite for type {} failed, using default sprite", kind,
                   int(league));
  return sprites.at(0);
}
