// Reading, founding, joining and leaving clans.
#include "hosted/gateway/Gateway.h"

namespace {

// Screens show the record of a challenge that goes on, and points are posted by its state, so it outlives the
// clan record that it came with.
template <class T>
void KeepIfSame(std::shared_ptr<T>& read, const std::shared_ptr<T>& held) {
  // An empty id means that there is no such challenge, and another id means a new one. In both
  // cases the record just read stays, with nothing carried over from the held one.
  if (read->id.empty() || read->id != held->id) return;
  // The id to post as comes with the clan record, so the fresh value replaces the held one, even
  // when it is empty.
  held->postAsId = read->postAsId;
  held->lastEvent = 0;
  // Both clan records now share one object, so whoever holds a pointer to the challenge goes on
  // seeing its updates after m_clan is replaced.
  read = held;
}

// Used for founding as well as editing. The request is taken by value and handed back, so what was
// set before, such as the clanId in EditClan, stays in it.
template <class Request>
Request Describe(Request request, const std::string& clanName, const std::string& desc,
                 const std::string& icon, bool isOpen, int minRequirement) {
  request.Set("clanName", clanName).Set("description", desc).Set("iconCode", icon);
  return request.Set("isOpen", isOpen).Set("minRequirement", minRequirement);
}

}  // namespace

// ---- From the backend's objects

ClanRef GameSparksManager::GSToClanData(const GSData& data) {
  // Null tells GetMyClan that the player has no clan, and GSListToClanData leaves such an entry
  // out.
  if (!data.IsObject()) return nullptr;
  auto clan = std::make_shared<::ClanData>(Context());
  clan->id = data["clanId"].Text();
  clan->name = data["clanName"].Text();
  clan->description = data["description"].Text();
  // The short CreateClan sends "NONE" for a missing description, so it is turned back into an
  // empty one here. The icon is not treated so and keeps its "NONE".
  if (clan->description == "NONE") clan->description.clear();
  // Without the field the clan counts as open, since the default 1 is above 0.
  clan->isOpen = data["isOpen"].Int(1) > 0;
  clan->minRequirement = data["minRequirement"].Int();
  clan->icon = data["iconCode"].Text();
  // Only the ids of the challenges come with a clan. TakeMyClan puts the held records in their
  // place where the ids agree, then asks for the challenges themselves.
  clan->clanTask->id = data["clanTask"].Text();
  clan->clanTournament->id = data["clanTournament"].Text();
  clan->clanTournament->postAsId = data["clanTournamentMaster"].Text();
  clan->linkedTournament->id = data["linkedId"].Text();
  clan->memberCount = data["memberCount"].Int(1);
  clan->quarantine = data["status"].Int(1) > 0;
  clan->score = data["teamScore"].Int();
  clan->weeklyHelps = data["weeklyHelps"].Int();
  // Without a members array the list stays empty and the memberCount read above stands. With one,
  // its length overrules that number: a count of 12 beside 10 usable entries gives 10.
  if (data["members"].IsArray()) {
    clan->members = GSListToClanMember(data["members"], data["roles"]);
    clan->onlineMembers = Lists::OnlineCount(clan->members);
    clan->memberCount = int(clan->members.size());
  }
  return clan;
}

std::vector<ClanRef> GameSparksManager::GSListToClanData(const GSData& list) {
  std::vector<ClanRef> clans;
  for (const GSData& entry : list.Items())
    if (auto clan = GSToClanData(entry)) clans.push_back(clan);
  return clans;
}

// Entries that aren't objects are dropped, so the result may be shorter than the list.
std::vector<ClanMember> GameSparksManager::GSListToClanMember(const GSData& list, const GSData& roles) {
  std::vector<ClanMember> members;
  for (const GSData& entry : list.Items())
    if (auto member = GSToClanMember(entry, roles)) members.push_back(*member);
  return members;
}

std::optional<ClanMember> GameSparksManager::GSToClanMember(const GSData& data, const GSData& roles) {
  if (!data.IsObject()) return {};
  // Score, league and helps lie one level deeper than the id, name and online mark.
  const GSData& more = data["scriptData"];
  return ClanMember{.id = data["id"].Text(),
                    .name = data["displayName"].Text(),
                    .score = more["score"].Int(),
                    .isOnline = data["online"].Flag(),
                    .league = more["LEAGUE"].Int(),
                    .helps = more["HELPS"].Int(),
                    .role = GSToClanRole(data["id"].Text(), roles)};
}

// The roles are an object keyed by member id. A member who isn't in it, or has a role of another
// name, gets None.
ClanRole GameSparksManager::GSToClanRole(Text memberId, const GSData& roles) {
  const std::string role = roles[memberId].Text();
  if (role == "CLAN_MASTER") return ClanRole::ClanMaster;
  return role == "PROMOTED" ? ClanRole::Promoted : ClanRole::None;
}

// Reads refusals from a reply's errors, and also the signs that a successful reply may carry, such
// as a request that now waits for approval. For {"members": "ALREADY_JOINED"} the row with
// MAX_MEMBERS_REACHED fails on its value, and the next one gives AlreadyJoined.
JoinClanResponse GameSparksManager::GSToJoinClanResponse(const GSData& data) {
  using enum JoinClanResponse;
  static constexpr struct {
    std::string_view key, value;  // no value: any
    JoinClanResponse means;
  } signs[] = {
      {"TEMPORARY_BAN", "", TemporarilyBanned},
      {"BANNED", "", Banned},
      {"QUARANTINE", "", Quarantine},
      {"MAX_MEMBERS", "", MaxMembers},
      {"MIN_REQUIREMENT", "", MinRequirement},
      {"team", "INVALID", InvalidTeamId},
      {"teamType", "MAX_MEMBERSHIP_REACHED", AlreadyHasClan},
      {"teamType", "NOT_SINGULAR_USE_TEAMID", InvalidTeamId},
      {"teamType", "INVALID", InvalidTeamId},
      {"members", "MAX_MEMBERS_REACHED", MaxMembers},
      {"members", "ALREADY_JOINED", AlreadyJoined},
      {"JOIN_REQUEST_SENT", "", Pending},
      {"ALREADY_PENDING", "", AlreadyPending},
  };
  // The signs may lie inside an ERROR object or directly in the data.
  const GSData& told = data.Has("ERROR") ? data["ERROR"] : data;
  // The first row that fits wins, so the order of the table decides when several signs come
  // together. None means that no known sign was there, which JoinClan takes as joined if the
  // request succeeded.
  for (auto& sign : signs)
    if (told.Has(sign.key) && (sign.value.empty() || told[sign.key].Text() == sign.value)) return sign.means;
  return None;
}

// ---- Reading

// Nothing of a former clan stays: not its challenges, not its chat.
void GameSparksManager::SetClanId(Text clanId) {
  // Each read of the clan comes through here, so without this return a mere refresh would wipe the
  // chat and the challenges' state.
  if (clanId == m_clanId) return;
  m_clanId = clanId;
  m_clan = nullptr;
  isClanRead = false;
  m_chatClanId.clear();
  m_messagesRaw.clear();
  m_messages.clear();
  pushedMessages.clear();
  m_actionMessageCount = 0;
  // With a new id the news waits until TakeMyClan has the record. Without a clan there is no
  // record to wait for.
  if (clanId.empty()) OnClanChanged();
}

void GameSparksManager::GetMyClan(Result<ClanRef> callback) {
  // A count rather than a flag, since reads may overlap; each answer takes back its own one, also
  // when it failed.
  clanReads++;
  Send(LogEventRequest<"GET_MY_CLAN_DATA">(), [=, this](Reply reply) {
    clanReads--;
    const bool success = ProcessResponseSilent(reply);
    if (!success || !reply.ScriptData().IsObject()) {
      // Only this error proves that the player has no clan. After any other failure, such as a
      // lost connection, the held clan and its id stay.
      if (reply.Errors().Has("NO_CLAN_DATA")) SetClanId({});
      return callback(nullptr, success);
    }
    const ClanRef clan = GSToClanData(reply.ScriptData()["data"]);
    if (clan) {
      TakeMyClan(clan);
    } else {
      // SetClanId sets m_clan to null when the id changes, so the empty record has to be made
      // after it.
      SetClanId({});
      m_clan = std::make_shared<::ClanData>(Context());
    }
    SaveCache();
    callback(clan, true);
  });
}

void GameSparksManager::TakeMyClan(ClanRef clan) {
  // Must come before the challenges are compared: for another clan it drops m_clan, so nothing of
  // the former one is carried over.
  SetClanId(clan->id);
  if (m_clan) {
    KeepIfSame(clan->clanTask, m_clan->clanTask);
    KeepIfSame(clan->clanTournament, m_clan->clanTournament);
    KeepIfSame(clan->linkedTournament, m_clan->linkedTournament);
  }
  m_clan = clan;
  isClanRead = true;

  // The player's rows on the boards show the clan's name and badge.
  const std::string details = clan->name + "_" + clan->icon;
  // The first details seen are only noted. Later a change from "Foxes_3" to "Foxes_4" sends the
  // refresh, and the new text is noted only once that succeeded, so after an error the next read
  // of the clan tries again.
  if (m_clanDetails.empty()) m_clanDetails = details;
  if (m_clanDetails != details)
    Send(LogEventRequest<"REFRESH_GLOBAL_LB">(), [=, this](Reply reply) {
      if (reply.HasErrors()) return;
      m_clanDetails = details;
      SaveCache();
    });
  if (!m_chatClanId.empty())
    ShowHeldChat();  // who asks to join is shown by the player's role, which may be a new one
  else if (ServerRules().RequestChatOnStart())
    GetClanChat(DefaultEntryCount, 0);
  // Asked for only after m_clan is replaced, so the new record and its ids are in place. The news
  // goes out last for the same reason.
  GetClanTask();
  GetClanTournament();
  OnClanChanged();
}

// Reads a clan without touching the player's own. The callback may get null together with true,
// when the request succeeded but brought no clan.
void GameSparksManager::GetClan(Text clanId, Result<ClanRef> callback) {
  Send(LogEventRequest<"GET_CLAN_DATA">().Set("clanId", clanId).Set("canModify", 0), [=, this](Reply reply) {
    if (!ProcessStandardResponse(reply)) return callback(nullptr, false);
    callback(GSToClanData(reply.ScriptData()["data"]), true);
  });
}

void GameSparksManager::ListClans(Result<const std::vector<ClanRef>&> callback) {
  ListClans(DefaultEntryCount, 0, {}, callback);
}

void GameSparksManager::ListClans(Text nameFilter, Result<const std::vector<ClanRef>&> callback) {
  ListClans(DefaultEntryCount, 0, nameFilter, callback);
}

void GameSparksManager::ListClans(int entryCount, int offset, Text nameFilter,
                                  Result<const std::vector<ClanRef>&> callback) {
  LogEventRequest<"LIST_CLANS"> request;
  // "NONE" stands for no filter. Capitals don't matter to a search, so who looks for that word still finds it.
  request.Set("entryCount", entryCount).Set("offset", offset);
  request.Set("nameFilter", nameFilter == "NONE" ? "none" : OrNone(nameFilter));
  Send(request, [=, this](Reply reply) {
    // An empty list with false is a failed read; with true, no clan was found.
    if (!ProcessStandardResponse(reply)) return callback({}, false);
    callback(GSListToClanData(reply.ScriptData()["list"]), true);
  });
}

void GameSparksManager::GetClanLeaderboard(RowsResult callback) {
  GetClanLeaderboard(DefaultEntryCount, 0, callback);
}

void GameSparksManager::GetClanLeaderboard(int entryCount, int offset, RowsResult callback) {
  LogEventRequest<"GET_CLAN_LEADERBOARD"> request;
  request.Set("shortCode", "CLAN").Set("entryCount", entryCount).Set("offset", offset);
  Send(request, [=, this](Reply reply) {
    if (!ProcessStandardResponse(reply)) return callback({}, false);
    LeaderboardRows rows = ProcessLeaderboardResponse(reply.ScriptData());
    // The rows of this board are clans, so the player's own is found by the clan id, not the
    // player id.
    if (auto* own = Lists::GetById(rows, m_clanId); own && HasClan()) own->isYou = true;
    callback(rows, true);
  });
}

// ---- Changing

void GameSparksManager::ChangeClan(const GSRequest& request, Done callback, bool leaves) {
  // The id is noted when the request is sent, for comparison once the answer and the read are
  // through.
  Send(request, [=, this, before = m_clanId](Reply reply) {
    const bool success = ProcessStandardResponse(reply);
    // A clear refusal ends here. Where the change may have been made although the answer failed,
    // the read below finds out.
    if (!success && !reply.MayBeDone()) return callback(false);
    // A founded clan is the player's also when the read of it fails: nobody founds, and pays, another. And one
    // that was left is not.
    const std::string founded = reply.ScriptData()["clanId"].Text();
    if (success && (leaves || !founded.empty())) SetClanId(founded);
    // If the answer to leaving clan "A" is lost and the read finds no clan, the id went from "A"
    // to empty and the callback gets true. An edit leaves the id as it was, so without a clear
    // answer it reports false.
    GetMyClan({*this, [=, this] { callback(success || m_clanId != before); }});
  });
}

void GameSparksManager::CreateClan(const ::ClanData& clan, Done callback) {
  CreateClan(clan.name, clan.description, clan.icon, clan.isOpen, clan.minRequirement, callback);
}

// Founds an open clan without a minimum requirement.
void GameSparksManager::CreateClan(Text clanName, Done callback) {
  CreateClan(clanName, "NONE", "NONE", true, 0, callback);
}

void GameSparksManager::CreateClan(Text clanName, Text desc, Text icon, bool isOpen, int minRequirement,
                                   Done callback) {
  ChangeClan(Describe(LogEventRequest<"CREATE_CLAN">(), clanName, desc, icon, isOpen, minRequirement),
             callback);
}

void GameSparksManager::EditClan(const ::ClanData& clan, Done callback) {
  EditClan(clan.name, clan.description, clan.icon, clan.isOpen, clan.minRequirement, callback);
}

void GameSparksManager::EditClan(Text clanName, Text desc, Text icon, bool isOpen, int minRequirement,
                                 Done callback) {
  if (!HasClan()) return callback(false);
  // The id goes in before Describe adds the same fields as for founding.
  const auto request = LogEventRequest<"EDIT_CLAN">().Set("clanId", m_clanId);
  ChangeClan(Describe(request, clanName, desc, icon, isOpen, minRequirement), callback);
}

void GameSparksManager::JoinClan(Text clanId, Result<JoinClanResponse> callback) {
  // Answered without a request, as there is nothing to change.
  if (HasClan() && clanId == m_clanId) return callback(JoinClanResponse::Joined, true);
  Send(LogEventRequest<"JOIN_CLAN">().Set("clanId", clanId).Set("force", 0), [=, this](Reply reply) {
    if (!ProcessResponseSilent(reply)) {
      const JoinClanResponse refusal = GSToJoinClanResponse(reply.Errors());
      // Any other refusal is final. Being told of a clan while none is held here means that the
      // local state is behind, so the clan is read before the answer is given.
      if (refusal != JoinClanResponse::AlreadyHasClan || HasClan()) return callback(refusal, false);
      // Of which the gateway hasn't heard: it may be this one.
      return GetMyClan({*this, [=, this] {
                          const bool joined = HasClan() && m_clanId == clanId;
                          callback(joined ? JoinClanResponse::Joined : refusal, joined);
                        }});
    }
    // A successful reply can still mean that the player isn't in yet, as with Pending. Then the
    // clan id stays as it is.
    JoinClanResponse result = GSToJoinClanResponse(reply.ScriptData());
    if (result == JoinClanResponse::None) {
      result = JoinClanResponse::Joined;
      // Set before the read, so that the membership stands even if the read fails.
      SetClanId(clanId);
    }
    GetMyClan({*this, [=] { callback(result, true); }});
  });
}

void GameSparksManager::LeaveClan(Done callback) {
  // The last argument makes a confirmed answer clear the clan id although it names no clan.
  ChangeClan(LogEventRequest<"LEAVE_CLAN">(), callback, true);
}

void GameSparksManager::KickFromClan(Text playerId, Done callback) {
  ChangeClan(LogEventRequest<"KICK_FROM_CLAN">().Set("targetPlayerId", playerId), callback);
}

void GameSparksManager::SetClanPromotion(Text playerId, ClanRole role, Done callback) {
  LogEventRequest<"SET_CLAN_PROMOTION"> request;
  // The role travels as the number of its enum value, so reordering ClanRole would change what is
  // sent.
  ChangeClan(request.Set("targetPlayerId", playerId).Set("promotionLevel", int(role)), callback);
}

void GameSparksManager::ProcessJoinClanRequest(Text targetPlayerId, bool canJoin, Text messageId,
                                               Done callback) {
  LogEventRequest<"PROCESS_CLAN_JOIN_REQUEST"> request;
  request.Set("targetPlayerId", targetPlayerId).Set("canJoin", canJoin).Set("messageId", OrNone(messageId));
  ChangeClan(request, callback);
}
