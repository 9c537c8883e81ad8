#include "userservice/login/RegistrationFacade.h"

namespace {

using Kind = Authenticator::Kind;

std::string StrategyOf(const char* purpose, Kind kind) {
  return fmt::format("{} strategy for authorization method {}", purpose, Authenticator::FullName(kind));
}

template <class S>
void Add(std::map<Kind, S>& strategies, const char* purpose, Kind kind, S strategy) {
  if (!strategies.emplace(kind, std::move(strategy)).second)
    throw InvalidOperationException(StrategyOf(purpose, kind) + " has been already registered");
}

template <class S>
const S& Find(const std::map<Kind, S>& strategies, const char* purpose, Kind kind) {
  const auto found = strategies.find(kind);
  if (found == strategies.end()) throw NotSupportedException(StrategyOf(purpose, kind) + " not found");
  return found->second;
}

}  // namespace

void RegistrationFacade::SetRegistrationStrategy(Kind kind, Strategy<RegistrationResult> strategy) {
  Add(registrations, "Registration", kind, std::move(strategy));
}

void RegistrationFacade::SetConnectStrategy(Kind kind, ConnectStrategy strategy) {
  Add(connects, "Connect", kind, std::move(strategy));
}

void RegistrationFacade::SetDeleteAccountStrategy(Kind kind, Strategy<> strategy) {
  Add(deletions, "Delete account", kind, std::move(strategy));
}

IPromise<RegistrationResult> RegistrationFacade::RegisterAsync(const Authenticator& authenticator,
                                                               CancellationToken token) const {
  return Find(registrations, "Registration", authenticator.kind)(authenticator, token);
}

IPromise<> RegistrationFacade::ConnectAsync(const Authenticator& authenticator,
                                            CancellationToken token) const {
  return Find(connects, "Connect", authenticator.kind).Connect(authenticator, token);
}

IPromise<ConnectEvaluationResult> RegistrationFacade::EvaluateConnectAsync(const Authenticator& authenticator,
                                                                           CancellationToken token) const {
  return Find(connects, "Connect", authenticator.kind).Evaluate(authenticator, token);
}

IPromise<> RegistrationFacade::DeleteAccountAsync(const Authenticator& authenticator,
                                                  CancellationToken token) const {
  return Find(deletions, "Delete account", authenticator.kind)(authenticator, token);
}
