#include "userservice/AuthorizedHttpServiceDecorator.h"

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
