// What the services of the hosted backend share. Its wire: POST /hosted/<Request> with the fields as an
// object, answered with status 200 and {errors, scriptData, …}; game events are the request "LogEvent" with
// an "eventKey". Ids travel as texts. What the maker decides stands in content/Server/Hosted.json.
#pragma once

#include "server/People.h"

namespace server::hosted {

// A game event answers with its script data, a typed request with its own members.
using Handler = JsonValue (*)(Call&);
struct GameEvent {
  std::string_view key;
  Handler handle;
};
using GameEvents = std::vector<GameEvent>;
extern const GameEvents playerEvents, boardEvents, tournamentEvents, clanEvents, chatEvents;

Answer AnswerTyped(Call& c, Handler handle);
template <Handler handle>
Answer Typed(Call& c) {
  return AnswerTyped(c, handle);
}

// To be thrown. Clients find an error by its key.
Refusal Failure(std::string_view key, JsonValue value = "INVALID");
// An attribute of the request; anything but a whole number within the bounds is refused.
std::int64_t Number(const Call& c, const char* name, std::int64_t least, std::int64_t most);
inline constexpr std::int64_t AnyInt = std::numeric_limits<int>::max();
void OnlyForDevelopers(const Call& c);
bool Forced(const Call& c);  // "force", which only developers may set

inline std::string Text(Id id) { return std::to_string(id); }
inline const JsonValue& Setting(const Call& c, const char* group) { return c.rules["Hosted"][group]; }
inline Moment Hours(const JsonValue& hours) { return Moment(hours.Real() * Hour); }

// ---- Players, real and invented

void Visit(Call& c);                  // before each of their requests: brings what is theirs up to now
std::string NameOf(Call& c, Id who);  // never empty
int LevelOf(Call& c, Id who);         // the index of the furthest
Id TestUser(Call& c, const std::string& name);  // made at first sight

// ---- Pushed messages

// Nothing for an invented player. What is not `kept` is dropped by the next login.
void Push(Call& c, Id player, std::string_view messageClass, const JsonValue& data, bool kept = false);
void DropUnkeptMessages(Call& c);

}  // namespace server::hosted
