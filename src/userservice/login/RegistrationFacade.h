// The switchboard between a credential and its way to register, to connect and to delete its account. The
// strategies are plugged in while the container is built; see Strategies.h.
#pragma once

#include "userservice/calls/UserServiceApi.h"

struct RegistrationResult {
  std::string LoginToken;
  bool IsFirstRegistration = false;  // it made the account
};

struct ConnectEvaluationResult {
  bool ConnectAvailable = false;
  ::ConnectType ConnectType = ::ConnectType::Merge;
};

class RegistrationFacade {
 public:
  using Kind = Authenticator::Kind;
  template <class T = void>
  using Strategy = std::function<IPromise<T>(const Authenticator&, const CancellationToken&)>;
  struct ConnectStrategy {
    Strategy<> Connect;
    Strategy<ConnectEvaluationResult> Evaluate;
  };

  // A second one for a kind throws.
  void SetRegistrationStrategy(Kind kind, Strategy<RegistrationResult> strategy);
  void SetConnectStrategy(Kind kind, ConnectStrategy strategy);
  void SetDeleteAccountStrategy(Kind kind, Strategy<> strategy);

  // For a kind without one these throw NotSupportedException at once.
  IPromise<RegistrationResult> RegisterAsync(const Authenticator& authenticator,
                                             CancellationToken token) const;
  IPromise<> ConnectAsync(const Authenticator& authenticator, CancellationToken token) const;
  IPromise<ConnectEvaluationResult> EvaluateConnectAsync(const Authenticator& authenticator,
                                                         CancellationToken token) const;
  IPromise<> DeleteAccountAsync(const Authenticator& authenticator, CancellationToken token) const;

 private:
  std::map<Kind, Strategy<RegistrationResult>> registrations;
  std::map<Kind, ConnectStrategy> connects;
  std::map<Kind, Strategy<>> deletions;
};
