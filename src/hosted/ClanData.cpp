#include "hosted/ClanData.h"

LeaderboardRowData ClanMember::ToLeaderboardRow() const {
  LeaderboardRowData row(name, score, helps, id, 0, false, false, 0);
  row.score3 = int(role);
  return row;
}

std::string ClanMember::ToString() const {
  return fmt::format("{}: {} {} ID:{}", name, score, EnumName(role), id);
}

ClanData::ClanData(Ref<IGatewayContext> gateway)
    : clanTask(std::make_shared<ClanTaskData>(gateway)),
      clanTournament(std::make_shared<ClanTournamentData>(gateway)),
      linkedTournament(std::make_shared<LinkedTournamentData>(gateway)) {}

std::string ClanData::ToString() const {
  std::string text = fmt::format(
      "{}\n{}\nScore: {} Icon: {} IsOpen: {} Min.: {} Members: {} Weekly Helps: {}\nID: {} Quarantine: {}\n",
      name, description, score, icon, isOpen, minRequirement, memberCount, weeklyHelps, id, quarantine);
  for (const ClanMember& member : members) text += member.ToString() + "\n";
  return text;
}
