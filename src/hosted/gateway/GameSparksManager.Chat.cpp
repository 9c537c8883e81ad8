// The clan's chat, and the lives that members ask for and give in it.
#include "hosted/gateway/Gateway.h"

using enum ChatMessageType;

namespace {

bool IsAboutMembers(ChatMessageType type) {
  return type == PlayerJoined || type == PlayerLeft || type == PlayerKicked;
}

void Insert(ChatMessages& newestFirst, const std::shared_ptr<ChatMessageData>& message) {
  if (!Lists::ContainsId(newestFirst, message->id)) newestFirst.insert(newestFirst.begin(), message);
}

}  // namespace

std::shared_ptr<ChatMessageData> GameSparksManager::GSToChatMessage(const GSData& message) const {
  auto record = std::make_shared<ChatMessageData>();
  record->id = message["id"].Text();
  record->clanId = m_clanId;
  record->sourceId = message["fromId"].Text();
  record->sourceName = message["who"].Text();
  record->Init(message["message"].Text());
  const std::int64_t when = Moment(message["when"]);  // only listed lines have it
  record->timestamp = when > 0 ? when : ServerTime();
  return record->type == None ? nullptr : record;
}

void GameSparksManager::GetClanChat(Result<const ChatMessages&> callback) {
  GetClanChat(DefaultEntryCount, 0, callback);
}

void GameSparksManager::GetClanChat(int entryCount, int offset, Result<const ChatMessages&> callback) {
  if (!HasClan()) return callback({}, false);
  const bool fresh = Time::Real() < m_lastChatUpdate + ServerRules().ChatRequestTime();
  if (offset == 0 && m_chatClanId == m_clanId && fresh) return callback(ChatMessages(m_messages), true);

  pushedMessages.clear();
  const GSRequest listing{
      "ListTeamChat",
      JsonValue::Object({{"teamId", m_clanId}, {"teamType", "CLAN"}, {"entryCount", entryCount}})};
  Send(listing, [=, this, clanId = m_clanId](Reply reply) {
    if (!ProcessStandardResponse(reply) || clanId != m_clanId) return callback({}, false);
    m_messagesRaw.clear();
    for (const GSData& entry : reply.data["messages"].Items())
      if (auto message = GSToChatMessage(entry)) m_messagesRaw.push_back(message);
    // A pushed line can overtake the listing.
    for (auto& message : std::exchange(pushedMessages, {})) Insert(m_messagesRaw, message);
    m_chatClanId = clanId;
    m_lastChatUpdate = Time::Real();
    ShowHeldChat();
    callback(ChatMessages(m_messages), true);
  });
}

void GameSparksManager::ForceRefreshChat() {
  m_lastChatUpdate = -100000;
  GetClanChat(DefaultEntryCount, 0);
}

void GameSparksManager::ShowHeldChat() {
  m_messages = ProcessChatMessages(m_messagesRaw);
  m_actionMessageCount = Lists::GetActionMessageCount(m_messages);
}

// From the newest line back, so a donation is met before its request and a deletion before what it deletes.
ChatMessages GameSparksManager::ProcessChatMessages(ChatMessages& rawMessages) {
  const ClanMember* me = m_clan ? Lists::GetById(m_clan->members, m_playerId) : nullptr;
  const bool mayAdmit = me && me->role != ClanRole::None;
  ChatMessages shown;
  std::set<std::string> requesters;
  for (std::size_t at = 0; at < rawMessages.size() && int(shown.size()) < ServerRules().MaxChatMessages();) {
    const auto message = rawMessages[at++];
    bool show = false;
    switch (message->type) {
      case None: break;
      case BasicMessage: show = true; break;
      case JoinRequest: show = mayAdmit; break;
      case PlayerJoined:
      case PlayerLeft:
      case PlayerKicked: show = IsWorthShowing(*message); break;
      case ResourceRequest:
        if (requesters.insert(message->sourceId).second) {
          show = message->value2 < message->value1;
          if (show && IsPlayer(message->sourceId)) message->canUse = false;
        } else if (destroyedMessages.insert(message->id).second) {
          DestroyChatMessage(*message);  // its sender has asked again since
        }
        break;
      case ResourceDonation:
        if (auto request = Lists::FindResourceRequestById(rawMessages, message->targetId)) {
          if (message->value2 >= message->value3 && IsPlayer(message->sourceId)) request->canUse = false;
          if (request->value2 < message->value1) {
            request->value2 = message->value1;
            request->extraId = message->id;
          }
        }
        break;
      case DeleteCommand:
        std::erase(rawMessages, message);
        Lists::RemoveById(rawMessages, message->targetId);
        shown.clear();
        requesters.clear();
        at = 0;
        break;
    }
    if (show) shown.push_back(message);
  }
  std::ranges::reverse(shown);
  return shown;
}

// Comings and goings fade after a day; those that the player hasn't seen stay longer.
bool GameSparksManager::IsWorthShowing(const ChatMessageData& systemMessage) const {
  const auto& rules = ServerRules();
  const double hours = double(ServerTime() - systemMessage.timestamp) / 3'600'000;
  if (!rules.AutoHideSystemMessages() || hours < rules.AutoHideHours()) return true;
  const std::int64_t lastSeen = m_lastMessageSeen >= 1 ? m_lastMessageSeen : ServerTime();
  return systemMessage.timestamp > lastSeen && hours < rules.AutoHideNotSeenHours();
}

void GameSparksManager::OnTeamChatMessage(const GSData& data) {
  const auto message = GSToChatMessage(data);
  if (!message) return;
  // The line that tells a player of being let in belongs to a clan that the gateway doesn't know yet.
  const bool ours = HasClan() && data["teamId"].Text(m_clanId) == m_clanId;
  if (IsAboutMembers(message->type)) GetMyClan();
  if (!ours) return;

  pushedMessages.push_back(message);
  if (int(pushedMessages.size()) > DefaultEntryCount) pushedMessages.erase(pushedMessages.begin());
  if (!m_chatClanId.empty() && !Lists::ContainsId(m_messagesRaw, message->id)) {
    Insert(m_messagesRaw, message);
    m_lastChatUpdate = Time::Real();
    ShowHeldChat();
  }
  OnChat(*message);
}

void GameSparksManager::SendClanChat(Text message, Done callback) {
  Send(LogEventRequest<"SEND_CLAN_CHAT">().Set("message", ChatMessageData::WithoutActionKey(message)),
       callback);
}

void GameSparksManager::DestroyChatMessage(const ChatMessageData& message, Done callback) {
  DestroyChatMessage(message.id, message.clanId, callback);
}

void GameSparksManager::DestroyChatMessage(Text messageId, Text, Done callback) {
  Send(LogEventRequest<"DESTROY_CHAT_MESSAGE">().Set("messageId", messageId), callback);
}

void GameSparksManager::ModifyLastMessageSeen() {
  m_lastMessageSeen = ServerTime();
  Prefs::SetInt(Key("LAST_MSG_SEEN"), int(m_lastMessageSeen / 1000));
}

bool GameSparksManager::HasUnseenChat() const {
  return std::ranges::any_of(m_messages, [this](auto& line) {
    return line->timestamp > m_lastMessageSeen && !IsPlayer(line->sourceId);
  });
}

// ---- Donations

void GameSparksManager::RequestLives(Done callback) { RequestResources(LIVES, 0, callback); }

void GameSparksManager::RequestResources(Text resourceType, int amount, Done callback) {
  LogEventRequest<"REQUEST_RESOURCES"> request;
  request.Set("resourceType", resourceType).Set("amount", amount).Set("force", 0);
  Send(request, [=, this](Reply reply) {
    if (reply.MayBeDone()) GetPlayerData();  // it tells when they may be asked for again
    if (ProcessStandardResponse(reply, callback) && reply.ScriptData().IsObject())
      m_nextRequest = Moment(reply.ScriptData()["nextRequest"]);
  });
}

void GameSparksManager::DonateLife(Text requestId, Done callback) { DonateLife(requestId, {}, {}, callback); }

void GameSparksManager::DonateLife(Text requestId, Text messageId, Text lastMessageId, Done callback) {
  DonateResources(requestId, messageId, lastMessageId, LIVES, 1, callback);
}

void GameSparksManager::DonateResources(Text requestId, Text resourceType, int amount, Done callback) {
  DonateResources(requestId, {}, {}, resourceType, amount, callback);
}

void GameSparksManager::DonateResources(Text requestId, Text messageId, Text lastMessageId, Text resourceType,
                                        int amount, Done callback) {
  Send(Donation(requestId, messageId, lastMessageId, resourceType, amount).Set("force", 0),
       [=, this](Reply reply) {
         if (!reply.HasErrors()) m_lastChatUpdate = 0;
         // Others were faster. Their gifts may not have been heard of yet.
         const auto held = Lists::FindResourceRequestById(m_messagesRaw, requestId);
         if (held && reply.Errors().Has("REQUEST_FULL")) held->value2 = held->value1;
         ProcessStandardResponse(reply, callback);
       });
}

void GameSparksManager::OnClanDonationMessage(const GSData& message) {
  const std::string resourceType = message["resourceType"].Text();
  const int amount = message["amount"].Int();
  CacheReceivedResource(resourceType, amount);
  OnClanDonation(resourceType, amount, message["sourceName"].Text(), message["sourceId"].Text());
}

void GameSparksManager::CacheReceivedResource(Text resourceType, int amount) {
  if (amount <= 0 || resourceType.empty()) return;
  const std::int64_t sum = std::int64_t(GetDonatedResources(resourceType)) + amount;
  SetDonatedResources(resourceType, int(std::min<std::int64_t>(sum, std::numeric_limits<int>::max())));
}

int GameSparksManager::GetDonatedResources(Text resourceType) const {
  return Prefs::GetInt(Key("RESOURCE_" + resourceType));
}

void GameSparksManager::SetDonatedResources(Text resourceType, int amount) {
  if (amount < 1)
    Prefs::DeleteKey(Key("RESOURCE_" + resourceType));
  else
    Prefs::SetInt(Key("RESOURCE_" + resourceType), amount);
}
