// Gets a new session for the stored refresh token. One call is under way at most, whoever asks: a token that
// is sent twice may be refused the second time, which would end a good session. Main thread.
#pragma once

#include "userservice/AuthorizationContextProvider.h"
#include "userservice/calls/LoginServiceApi.h"

class RefreshLastSessionStrategy final : public Tracked {
 public:
  RefreshLastSessionStrategy(std::shared_ptr<LoginServiceApi> api,
                             std::shared_ptr<AuthorizationContextProvider> contexts,
                             std::shared_ptr<ILogger> logger)
      : _api(std::move(api)), _contexts(std::move(contexts)), _logger(std::move(logger)) {}

  // Fails with UserService::LoginFailedException when only a full login can help. The token ends the caller's
  // wait, not the refresh, for which others may be waiting.
  IPromise<> RefreshAsync(CancellationToken token);
  bool InFlight() const;

 private:
  IPromise<> Refresh();
  void Discard(const char* why);

  std::shared_ptr<LoginServiceApi> _api;
  std::shared_ptr<AuthorizationContextProvider> _contexts;
  std::shared_ptr<ILogger> _logger;
  IPromise<> latest;
  int latestLogin = 0;  // that it is for
};
