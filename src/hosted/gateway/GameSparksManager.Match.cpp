// The real-time match: finding an opponent, packets, and the shared count of turns.
#include "hosted/gateway/Gateway.h"
#include "platform/HostedKit.h"

using enum RTMessageType;

namespace {

// How long a search blocks another one. It ends the block even if neither a found nor a not-found
// message ever comes.
constexpr double SearchSeconds = 60;

// Shared by search and cancel, so that a cancel names the same match code and group as the search
// that it ends.
GSRequest Matchmaking() {
  return {"Matchmaking", JsonValue::Object({{"matchShortCode", "BASIC_MATCH"}, {"matchGroup", "1_0_0"}})};
}

// Everyone who isn't the player is written to the opponent's fields, so with several others the
// last one in the list stands. Fields of a side that the message doesn't list keep their values.
void ReadParticipants(RTMatchData& match, const GSData& message, const std::string& playerId) {
  for (const GSData& participant : message["participants"].Items()) {
    const GSData& data = participant["participantData"];
    if (participant["id"].Text() == playerId) {
      match.playerConfig = data["config"].Text();
      match.playerPeerId = participant["peerId"].Int();
    } else {
      match.opponentId = participant["id"].Text();
      match.opponentConfig = data["config"].Text();
      match.opponentPeerId = participant["peerId"].Int();
      match.opponentName = data["displayName"].Text();
    }
  }
}

}  // namespace

void GameSparksManager::RTJoinMatch(Done callback) { RTJoinMatch(0, {}, {}, callback); }

void GameSparksManager::RTJoinMatch(int matchmakingPower, Text playerConfig, Text matchConfig,
                                    Done callback) {
  // A second call during a running search is dropped, without a request and without its callback.
  if (m_findingRTMatch && Time::Real() < m_rtMatchTimeout) return;
  // The relay is made once and reused for later matches. Without a kit there is none, and
  // RT_OnMatchFound then does nothing with a match.
  if (!m_gameSparksRT && _kit) m_gameSparksRT = _kit->NewRelay();
  // Has to come before the flag is set, because RTLeaveMatch clears it.
  if (!m_rtMatch.id.empty()) RTLeaveMatch();
  m_findingRTMatch = true;
  m_rtMatchTimeout = Time::Real() + SearchSeconds;

  GSRequest request = Matchmaking();
  request.data.Set("skill", matchmakingPower);
  request.data.Set("participantData",
                   JsonValue::Object({{"config", OrNone(playerConfig)}, {"displayName", m_displayName}}));
  request.data.Set("matchData", JsonValue::Object({{"config", OrNone(matchConfig)}}));
  Send(request, [=, this](Reply reply) {
    // A good answer only means that the search has begun, so the flag stays until a match is
    // found, not found or left.
    if (reply.HasErrors()) m_findingRTMatch = false;
    ProcessStandardResponse(reply, callback);
  });
}

void GameSparksManager::RTLeaveMatch(Done callback) {
  m_findingRTMatch = false;
  GSRequest request = Matchmaking();
  request.data.Set("action", "cancel");
  Send(request, [=, this](Reply reply) {
    ProcessStandardResponse(reply, callback);
    // Disconnects whatever the answer was, so a failed cancel also ends the connection.
    if (m_gameSparksRT) m_gameSparksRT->Disconnect();
  });
}

void GameSparksManager::RT_OnMatchFound(const GSData& message) {
  // Cleared before the checks, so even a message that can't be used lets the player search again.
  m_findingRTMatch = false;
  if (!message.IsObject() || !m_gameSparksRT) return;
  // The handlers are in place before Connect, so no early packet or ready signal gets lost.
  m_gameSparksRT->Configure(message.Write(),
                            {.peerDisconnected = {*this, [this](int peer) { OnRTPlayerDisconnected(peer); }},
                             .ready = {*this, [this](bool ready) { OnRTMatchReady(ready); }},
                             .packet = {*this, &GameSparksManager::RT_OnPacket}});
  m_gameSparksRT->Connect();
  const std::string id = message["matchId"].Text();
  // A repeated message for the same match keeps the count, say 3. Another id sets it back to 0.
  if (std::exchange(m_rtMatch.id, id) != id) m_rtMatch.currentTurn = 0;  // as the new opponent counts
  m_rtMatch.matchConfig = message["matchData"]["config"].Text();
  RT_OnMatchUpdated(message);
}

void GameSparksManager::RT_OnMatchNotFound(const GSData&) { m_findingRTMatch = false; }

void GameSparksManager::RT_OnMatchUpdated(const GSData& message) {
  if (!message.IsObject() || !m_gameSparksRT) return;
  ReadParticipants(m_rtMatch, message, m_playerId);
  OnRTMatchUpdated(m_rtMatch);
}

void GameSparksManager::RT_OnPacket(const RTPacket& packet) {
  const auto op = RTMessageType(packet.opCode);
  if (op == Error) return OnRTError(packet.text.value_or(""));
  if (op == GetSetTurn) {
    const int turn = packet.number.value_or(0);
    OnRTTurnInfo(turn);
    // With the count at 2, a packet with 3 brings both the info and the change; a second 3 brings
    // only the info. The new count is stored before OnRTTurnChanged runs, so its handlers can read
    // it.
    if (std::exchange(m_rtMatch.currentTurn, turn) != turn) OnRTTurnChanged();
    return;
  }
  // Other codes have neither text nor bytes and so are dropped by the last check.
  const bool hasText = op == String || op == MyTurnString || op == BinaryAndString;
  const bool hasBytes = op == Binary || op == MyTurnBinary || op == BinaryAndString;
  const std::string text = hasText ? packet.text.value_or("") : "";
  const Bytes bytes = hasBytes ? ReadStream(packet.stream) : Bytes();
  // The last argument is true for a packet that the player sent.
  if (!text.empty() || !bytes.empty()) OnRTData(text, bytes, packet.sender == m_rtMatch.playerPeerId);
}

void GameSparksManager::RTSend(Text text, const Bytes& bytes, DeliveryIntent deliveryIntent, bool myTurnOnly,
                               Done callback) {
  if (!IsRTReady()) return callback(false);
  RTPacket packet{.stream = {bytes.begin(), bytes.end()}};
  if (!text.empty()) packet.text = text;
  // The code tells RT_OnPacket which parts to read, so it has to match what is filled in. Text and
  // bytes together have one code, whatever myTurnOnly says.
  if (!text.empty() && !bytes.empty())
    packet.opCode = int(BinaryAndString);
  else if (!text.empty())
    packet.opCode = int(myTurnOnly ? MyTurnString : String);
  else if (!bytes.empty())
    packet.opCode = int(myTurnOnly ? MyTurnBinary : Binary);
  // With neither text nor bytes the code stays 0: nothing is sent, yet the callback gets true.
  if (packet.opCode != 0) m_gameSparksRT->Send(packet, deliveryIntent, {});
  callback(true);
}

void GameSparksManager::RTSend(Text text, Done callback) {
  RTSend(text, {}, DeliveryIntent::RELIABLE, false, callback);
}

void GameSparksManager::RTSend(const Bytes& bytes, Done callback) {
  RTSend({}, bytes, DeliveryIntent::RELIABLE, false, callback);
}

void GameSparksManager::RTSendFast(Text text, Done callback) {
  RTSend(text, {}, DeliveryIntent::UNRELIABLE, false, callback);
}

void GameSparksManager::RTSendFast(const Bytes& bytes, Done callback) {
  RTSend({}, bytes, DeliveryIntent::UNRELIABLE, false, callback);
}

void GameSparksManager::RTSendMyTurnOnly(Text text, Done callback) {
  // Checked here against the last count heard, before anything goes out.
  if (!m_rtMatch.IsMyTurn()) return callback(false);
  RTSend(text, {}, DeliveryIntent::RELIABLE, true, callback);
}

void GameSparksManager::RTSendMyTurnOnly(const Bytes& bytes, Done callback) {
  if (!m_rtMatch.IsMyTurn()) return callback(false);
  RTSend({}, bytes, DeliveryIntent::RELIABLE, true, callback);
}

// The local count isn't touched here. It changes when a turn packet arrives in RT_OnPacket, so
// true means sent, not yet counted.
void GameSparksManager::RTSendTurn(int turn, const std::vector<int>& peers, Done callback) {
  if (!IsRTReady()) return callback(false);
  m_gameSparksRT->Send({.opCode = int(GetSetTurn), .number = turn}, DeliveryIntent::RELIABLE, peers);
  callback(true);
}

void GameSparksManager::RTSetTurn(int turn, Done callback) { RTSendTurn(turn, {}, callback); }

// Counts from the last turn heard: two calls at turn 4 with no packet between them both send 5.
void GameSparksManager::RTIncrementTurn(Done callback) { RTSetTurn(m_rtMatch.currentTurn + 1, callback); }

// Uses the same code as setting a turn, with -1 as the number and the player's own peer as the
// only target. The turn itself arrives through OnRTTurnInfo, not through the callback.
void GameSparksManager::RTGetTurn(Done callback) { RTSendTurn(-1, {m_rtMatch.playerPeerId}, callback); }
