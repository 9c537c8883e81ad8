#include "map/hud/GameSparkTournamentGUIInfo.h"

#include <charconv>
#include <optional>

#include "backend/ILoginService.h"
#include "data/state/SocialState.h"
#include "engine/Prefs.h"
#include "engine/Time.h"
#include "framework/PerGame.h"
#include "framework/ServiceLocator.h"

namespace {

constexpr auto LAST_TOURNAMENT_SEEN = "LAST_TOURNAMENT_SEEN";
constexpr auto LAST_TOURNAMENT_SEEN_TIME = "LAST_TOURNAMENT_SEEN_TIME";
constexpr auto LAST_TOURNAMENT_SEEN_RANK = "LAST_TOURNAMENT_SEEN_RANK";
constexpr auto LAST_TOURNAMENT_SEEN_SCORE = "LAST_TOURNAMENT_SEEN_SCORE";

// A stored time counts ticks of 100 ns since the year 1 in UTC. Its two top bits say its kind; the upper one:
// local.
constexpr std::int64_t TicksPerMillisecond = 10'000, MillisecondsBefore1970 = 62'135'596'800'000;
constexpr std::int64_t Local = INT64_MIN, Ticks = INT64_MAX >> 1;

std::string Pack(std::int64_t time) {
  return std::to_string((time + MillisecondsBefore1970) * TicksPerMillisecond | Local);
}

std::optional<std::int64_t> Unpack(const std::string& text) {
  std::int64_t packed = 0;
  if (std::from_chars(text.data(), text.data() + text.size(), packed).ec != std::errc()) return {};
  return (packed & Ticks) / TicksPerMillisecond - MillisecondsBefore1970;
}

std::optional<GameSparkTournamentGUIInfo> ofThisRun;
const PerGame renewed(ofThisRun);

}  // namespace

GameSparkTournamentGUIInfo& GameSparkTournamentGUIInfo::Get() {
  const std::string user = LazySLV<ILoginService>()->UserId();
  if (!ofThisRun || ofThisRun->user != user) ofThisRun.emplace().user = user;
  return *ofThisRun;
}

GameSparkTournamentGUIInfo::GameSparkTournamentGUIInfo() {
  LastTournamentSeenTime =
      Unpack(Prefs::GetString(LAST_TOURNAMENT_SEEN_TIME)).value_or(Calendar::UtcMilliseconds());
  lastRank = Prefs::GetInt(LAST_TOURNAMENT_SEEN_RANK);
  lastScore = Prefs::GetInt(LAST_TOURNAMENT_SEEN_SCORE);
}

std::string GameSparkTournamentGUIInfo::LastTournamentSeen() const {
  const std::string& seen = socialState.previousLeagueID;
  return seen.empty() ? Prefs::GetString(LAST_TOURNAMENT_SEEN) : seen;
}

void GameSparkTournamentGUIInfo::StoreTournament(const std::string& id) {
  socialState.previousLeagueID = id;
  Prefs::SetString(LAST_TOURNAMENT_SEEN, id);
}

void GameSparkTournamentGUIInfo::StoreStanding() {
  Prefs::SetString(LAST_TOURNAMENT_SEEN_TIME, Pack(LastTournamentSeenTime));
  Prefs::SetInt(LAST_TOURNAMENT_SEEN_RANK, lastRank);
  Prefs::SetInt(LAST_TOURNAMENT_SEEN_SCORE, lastScore);
}
