#include "userservice/AuthorizedHttpServiceDecorator.h"

#include <random>

#include "engine/Prefs.h"
#include "framework/Guid.h"

std::string AuthorizedHttpServiceDecorator::DeviceMark() {
  constexpr const char* Key = "UserService.DeviceMark";
  if (!Prefs::HasKey(Key)) {
    std::random_device system;  // not the game's seed, which another device may have
    Prefs::SetString(Key, GuidText({system(), system(), system(), system()}));
    Prefs::Flush();
  }
  return Prefs::GetString(Key);
}

// A 401 that arrives late may be about a token that somebody else has renewed already.
IPromise<std::string> AuthorizedHttpServiceDecorator::TokenOf(int login, std::string refused,
                                                              CancellationToken token) {
  if (_authorization->LoginNumber() != login) throw LoginChangedException();
  std::string session = co_await _authorization->GetSessionTokenAsync(token);
  if (session == refused) session = co_await _authorization->RefreshSessionTokenAsync(token);
  if (_authorization->LoginNumber() != login) throw LoginChangedException();
  token.ThrowIfCancellationRequested();
  co_return session;
}
