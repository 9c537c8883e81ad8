#include "events/tournament/StarTournamentConfig.h"

#include "data/PlokConfigurations.h"
#include "data/records/StarTournamentJson.h"
#include "data/state/SocialState.h"
#include "framework/HybridDebug.h"
#include "framework/StringExtensions.h"
#include "shell/MainManager.h"

int StarTournamentConfig::MinLevel() const {
  return MainManager::configurations().StarTournament()->minLevel;
}

LeaguesData StarTournamentConfig::OwnLeague() const {
  const auto& leagues = MainManager::configurations().StarTournament()->leagues;
  const std::string_view name = EnumName(socialState.currentLeague);
  for (auto& league : leagues)
    if (StringExtensions::SameIgnoringCase(league.contestTag, name)) return league;
  if (!leagues.empty() && std::exchange(missed, socialState.currentLeague) != socialState.currentLeague)
    HybridDebug::Log(DebugLogType::Error, "Star Tournament Config: Failed to get league data for {}", name);
  return {.contestTag = {}, .rankToNextLeague = 3, .rankToPreviousLeague = 12};
}
