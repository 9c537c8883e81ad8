// A small social network for the game's twin of one: a few people to log in as (content/Server/Social.json),
// who are friends of each other and of some neighbours. Like the network's own dialog on a shared machine, it
// lets whoever sits there choose who they are. Ids are texts of digits.
//
//   GET    /social/people           {data: [{id, name, picture: {data: {url, …}}}]}
//   POST   /social/login            {id} -> {id, accessToken}
// With the access token in the header "sessionToken", else 401:
//   GET    /social/me               {id, name, picture, friends: {data: [{id, name, picture}]}}
//   POST   /social/requests         {action_type: "send" | "askfor", object, to: [ids], day} -> {to: [ids]}
//                                   a friend gets one gift on each `day`, a number by the sender's calendar
//   GET    /social/requests         {data: [{id, action_type, object: {id}, from: {id, name}}]}
//   DELETE /social/requests/{id}
// The maker's registrations for social logins take these access tokens, and no others.
#pragma once

#include "server/Service.h"

namespace server {

std::optional<Id> SocialPersonOfToken(Call& c, std::string_view token);

}  // namespace server
