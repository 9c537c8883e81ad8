#include "shell/login/SessionOwner.h"

#include "framework/Async.h"
#include "userservice/AuthorizationContextProvider.h"
#include "userservice/Errors.h"

void SessionOwner::Confirm(std::string id) {
  userId = std::move(id);
  confirmedLogin = _contexts->LoginNumber();
  unsettled = false;
}

bool SessionOwner::Confirmed() const { return confirmedLogin == _contexts->LoginNumber(); }

IPromise<> SessionOwner::Admit(std::string madeFor, CancellationToken token) {
  if (!Confirmed() && unsettled)
    co_await When([self = Ref(*this)] { return !self || self->Confirmed() || !self->unsettled; }, token);
  if (!Confirmed()) throw InvalidOperationException("Authentication is required.");
  if (!madeFor.empty() && madeFor != userId) throw LoginChangedException();
}
