// What the gateway sends and gets. The backend's game events stand in one table; a request is checked
// against it when it is compiled:
//   LogEventRequest<"JOIN_CLAN">().Set("clanId", id).Set("force", 0)
#pragma once

#include <algorithm>

#include "framework/Json.h"

struct GSRequest {
  std::string name;  // the kit's: "LogEvent", "ListTeamChat", …
  JsonValue data = JsonValue::Object();
  std::string id = {};  // only where it may be sent again; else it gets a new one
};

struct GSResponse {
  bool HasErrors() const { return !Errors().IsNone(); }
  const JsonValue& Errors() const { return data["errors"]; }   // found by their keys
  bool IsUnanswered() const { return Errors().Has("error"); }  // the work may have been done all the same
  // Refused after a lost answer: not every backend answers a repetition as it did the first time.
  bool MayBeDone() const { return HasErrors() && !IsUnanswered() && data["repeated"].Flag(); }
  const JsonValue& ScriptData() const { return data["scriptData"]; }

  JsonValue data;
};

// How an optional text travels when it is empty.
inline std::string OrNone(const std::string& text) { return text.empty() ? "NONE" : text; }

// A date of the backend, kept where sums and differences of dates can't overflow.
inline std::int64_t Moment(const JsonValue& ms) { return std::clamp<std::int64_t>(ms.Long(), 0, 1ll << 48); }

// The names of an event's attributes, with blanks between them.
struct GameEvent {
  std::string_view key, numbers, texts, objects = "";
};

inline constexpr GameEvent GameEvents[] = {
    {"CREATE_CLAN", "isOpen minRequirement", "description clanName iconCode"},
    {"CREATE_CLAN_TASK", "scoreToWin force", "taskType"},
    {"DEBUG_END_CHALLENGE", "", "challengeId"},
    {"DESTROY_CHAT_MESSAGE", "", "messageId"},
    {"DONATE_RESOURCES", "amount force", "resourceRequestId resourceType messageId lastMessageId"},
    {"EDIT_CLAN", "isOpen minRequirement", "description clanName iconCode clanId"},
    {"FINISH_CLAN_TASK", "", "challengeId"},
    {"FINISH_CLAN_TOURNAMENT", "", ""},
    {"FINISH_TOURNAMENT", "score", ""},
    {"GET_CHALLENGE_DATA", "lastEvent", "challengeId"},
    {"GET_CLAN_DATA", "canModify", "clanId"},
    {"GET_CLAN_LEADERBOARD", "entryCount offset", "shortCode"},
    {"GET_MY_CLAN_DATA", "", ""},
    {"GET_PLAYER_DATA", "", ""},
    {"JOIN_CLAN", "force", "clanId"},
    {"JOIN_CLAN_TOURNAMENT", "matchmakingPower force", ""},
    {"JOIN_TOURNAMENT", "matchmakingPower force", ""},
    {"KICK_FROM_CLAN", "", "targetPlayerId"},
    {"LEAVE_CLAN", "", ""},
    {"LIST_CLANS", "entryCount offset", "nameFilter"},
    {"LOAD_GAME", "progress", ""},
    {"POST_TO_LEADERBOARD", "score1 score2 score3", "scoreEventKey partition challengeId postAsId"},
    {"PROCESS_CLAN_JOIN_REQUEST", "canJoin", "messageId targetPlayerId"},
    {"REFRESH_GLOBAL_LB", "", ""},
    {"REQUEST_RESOURCES", "amount force", "resourceType"},
    {"SAVE_GAME", "lives premiumCurrency progress tournamentScore", "base64"},
    {"SEND_CLAN_CHAT", "", "message"},
    {"SET_CLAN_PROMOTION", "promotionLevel", "targetPlayerId"},
    {"SET_LANGUAGE", "", "language"},
    {"SET_LEAGUE", "league", ""},
    {"SET_PRIVATE_DATA", "", "key value"},
    {"START_CLAN_TOURNAMENT", "", "challengeId"},
    {"START_TOURNAMENT", "", "challengeId"},
    {"TESTER_JOIN_TOURNAMENT", "testUserIndex matchmakingPower", ""},
    // The rest of the backend's catalogue, which the game never sends.
    {"CREATE_LINKED_CLAN_LEADERBOARD", "", "linkedId clanId"},
    {"DESTROY_CLAN", "", "clanId"},
    {"POST_TO_CHALLENGE", "score1 score2 score3", "partition partition2 clanId clanName clanIcon"},
    {"POST_TO_CLAN", "score1 score2 score3", "partition partition2"},
    {"POST_TO_GLOBAL", "score1 score2 score3", "partition partition2 clanId clanName clanIcon"},
    {"SET_PRIVATE_CHALLENGE_DATA", "", "key challengeId", "value"},
    {"SET_STATUS", "statusCode forceClean", "targetId reason details"},
    {"START_CHALLENGE", "", "challengeId"},
    {"TEST_EVENT", "", "challengeId"},
};

// An event's row in the table, found by its key.
struct GameEventKey {
  template <std::size_t N>
  consteval GameEventKey(const char (&key)[N])
      : row(std::size_t(std::ranges::find(GameEvents, key, &GameEvent::key) - GameEvents)) {
    if (row == std::size(GameEvents)) throw "the backend has no such event";
  }
  std::size_t row;
};

template <GameEventKey Key, bool OfChallenge = false>
class LogEventRequest : public GSRequest {
  static constexpr const GameEvent& Shape = GameEvents[Key.row];

  template <std::string_view GameEvent::*Kind>
  struct Attribute {
    consteval Attribute(const char* text) : name(text) {
      for (std::string_view rest = Shape.*Kind; !rest.empty();) {
        const std::string_view word = rest.substr(0, rest.find(' '));
        if (word == name) return;
        rest.remove_prefix(std::min(word.size() + 1, rest.size()));
      }
      throw "the event has no such attribute of this type";
    }
    std::string_view name;
  };

 public:
  LogEventRequest() : GSRequest{OfChallenge ? "LogChallengeEvent" : "LogEvent"} {
    Put("eventKey", Shape.key);
  }

  auto& Set(Attribute<&GameEvent::numbers> number, std::int64_t value) { return Put(number.name, value); }
  auto& Set(Attribute<&GameEvent::texts> text, std::string_view value) { return Put(text.name, value); }
  auto& SetObject(Attribute<&GameEvent::objects> object, JsonValue value) {
    return Put(object.name, std::move(value));
  }
  auto& SetChallengeInstanceId(std::string_view id) requires OfChallenge {
    return Put("challengeInstanceId", id);
  }

 private:
  LogEventRequest& Put(std::string_view attribute, JsonValue value) {
    data.Set(attribute, std::move(value));
    return *this;
  }
};

template <GameEventKey Key>
using LogChallengeEventRequest = LogEventRequest<Key, true>;
