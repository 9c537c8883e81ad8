#include "events/tournament/TournamentMemory.h"

#include <charconv>

#include "data/state/SocialState.h"
#include "engine/Fields.h"
#include "engine/Prefs.h"

namespace {

constexpr auto SeenRunKey = "LAST_TOURNAMENT_SEEN";  // the map writes it with the invitation
constexpr auto FinishDateKey = "starTournamentFinishDate";
constexpr auto ClaimedRunKey = "starTournamentClaimedRun";
constexpr auto LeagueKey = "starTournamentLeague";
constexpr auto UserKey = "starTournamentUser";  // whom the others tell of
constexpr auto FirstUserKey = "starTournamentFirstUser";

}  // namespace

bool TournamentMemory::SwitchTo(const std::string& user) {
  const std::string before = Prefs::GetString(UserKey);
  if (user.empty() || user == before) return false;
  Prefs::SetString(UserKey, user);
  if (!Prefs::HasKey(FirstUserKey)) Prefs::SetString(FirstUserKey, before.empty() ? user : before);
  if (before.empty()) return false;
  for (const std::string key : {SeenRunKey, FinishDateKey, ClaimedRunKey, LeagueKey}) {
    Prefs::SetString(key + "-" + before, Prefs::GetString(key));
    Prefs::SetString(key, Prefs::GetString(key + "-" + user));
    Prefs::DeleteKey(key + "-" + user);
  }
  return true;
}

std::string TournamentMemory::UnclaimedRun() {
  std::string id = Prefs::GetString(SeenRunKey);
  if (id.empty()) id = socialState.previousLeagueID;
  return IsClaimed(id) ? "" : id;
}

std::string TournamentMemory::TakeUpUnclaimedRun() {
  std::string& id = socialState.previousLeagueID;
  if (IsClaimed(id)) id.clear();
  if (id != Prefs::GetString(SeenRunKey)) {
    Prefs::SetString(SeenRunKey, id);
    Prefs::SetString(FinishDateKey, socialState.starTournamentFinishDateTime);
    NoteLeague();
  }
  return id;
}

void TournamentMemory::ForgetUnclaimedRun() {
  std::string& id = socialState.previousLeagueID;
  if (id == Prefs::GetString(SeenRunKey)) id.clear();
  Prefs::SetString(SeenRunKey, id);  // another device may be in the next one
}

void TournamentMemory::NoteClaimed(const std::string& runId) { Prefs::SetString(ClaimedRunKey, runId); }
bool TournamentMemory::IsClaimed(const std::string& runId) {
  return runId == Prefs::GetString(ClaimedRunKey);
}

bool TournamentMemory::LeagueIsOpen() {
  return FinishDate() == 0 && Prefs::GetString(UserKey) == Prefs::GetString(FirstUserKey);
}

void TournamentMemory::NoteLeague() {
  Prefs::SetString(LeagueKey, std::string(EnumName(socialState.currentLeague)));
}

bool TournamentMemory::IsClaimedElsewhere() {
  const std::string league = Prefs::GetString(LeagueKey), run = Prefs::GetString(SeenRunKey);
  return (!league.empty() && league != EnumName(socialState.currentLeague)) ||
         (!run.empty() && run != socialState.previousLeagueID);
}

std::int64_t TournamentMemory::FinishDate() {
  std::string text = Prefs::GetString(FinishDateKey);
  if (text.empty()) text = socialState.starTournamentFinishDateTime;
  std::int64_t date = 0;
  std::from_chars(text.data(), text.data() + text.size(), date);
  return date;
}

void TournamentMemory::NoteFinishDate(std::int64_t date) {
  socialState.starTournamentFinishDateTime = std::to_string(date);
  Prefs::SetString(FinishDateKey, socialState.starTournamentFinishDateTime);
}
