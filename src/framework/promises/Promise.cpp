/*
 * Settles promises and calls what was attached to them. The state changes under the lock, but
 * handlers run outside it, on the thread that settles; they may therefore use the promise
 * themselves. Once the state has left Pending the lists take no more entries, and a handler that
 * comes late is called at once or dropped. After the handlers have run they are let go, then the
 * watchers are told, and the announcement that the callbacks are over comes last.
 */
#include "framework/Promise.h"

#include "engine/Enum.h"
#include "engine/Log.h"

PromiseBase::Watch& PromiseBase::Watchers() {
  static Watch& watch = *new Watch;  // promises settle until the very end
  return watch;
}

void PromiseBase::Announce(TransistionState transition) { Watchers().PromiseStateChanged(*this, transition); }

ExceptionPtr PromiseBase::Error() const { return State() == PromiseState::Failed ? error : ExceptionPtr(); }

void PromiseBase::MustBePending(const std::string& value) const {
  if (State() == PromiseState::Failed)
    throw InvalidOperationException("Can't resolve a promise; promise has already failed with error " +
                                    error->ToString());
  if (State() == PromiseState::Resolved)
    throw InvalidOperationException("Can't resolve a promise; promise has already resolved" + value);
}

// Whatever a handler throws leaves the settling call at once; the rest of the handlers is let go all the
// same.
struct PromiseBase::Clearing {
  PromiseBase& promise;
  ~Clearing() {
    promise.ClearPromiseHandlers();
    // Needs no lock: AddWatcher adds to this list only while the promise is pending. The exchange
    // empties it before the first watcher is called.
    for (auto& watcher : std::exchange(promise.settledWatchers, {})) Guard("a promise's watcher", watcher);
  }
};

void PromiseBase::RunResolved() {
  auto keep = weak_from_this().lock();  // a handler may let go of the last reference
  {
    // Ends with this block, before the last announcement, and also when a handler throws.
    Clearing clearing{*this};
    Announce(TransistionState::ResolvedBeforeCallbacks);
    RunResolveHandlers();
    for (auto& handler : finallyHandlers) handler();
  }
  Announce(TransistionState::ResolvedAfterCallbacks);
}

void PromiseBase::Fail(ExceptionPtr exception) {
  if (!exception) throw ArgumentNullException("exception");
  {
    std::lock_guard guard(lock);
    if (State() == PromiseState::Resolved)
      throw InvalidOperationException("Can't fail a promise; promise has already resolved exception=" +
                                      exception->ToString());
    if (State() == PromiseState::Failed)
      throw InvalidOperationException("Can't fail a promise; promise has already failed with error " +
                                      error->ToString() + " exception=" + exception->ToString());
    // The error must be in place before the state says Failed, since Error reads it without the
    // lock once it has seen that state.
    error = exception;
    // Settled before the first handler runs, so that Uncaught gives the same answer wherever Done
    // stands among the handlers. Handlers that Done itself added don't count.
    for (auto& handler : catchHandlers) taken |= !handler.done && handler.Takes(*exception);
    state.store(PromiseState::Failed, std::memory_order_release);
  }
  auto keep = weak_from_this().lock();
  {
    Clearing clearing{*this};
    Announce(TransistionState::FailedBeforeCallbacks);
    // Each handler that takes the exception is called, not just the first.
    for (auto& handler : catchHandlers)
      if (handler.Takes(*exception)) handler.callback(exception);
    for (auto& handler : finallyHandlers) handler();
  }
  Announce(TransistionState::FailedAfterCallbacks);
}

void PromiseBase::Done() {
  // On a pending promise this only lies in wait: a Catch added after Done, but before the failure,
  // still counts.
  AddFail({nullptr, {Always, [this](const ExceptionPtr& exception) { Uncaught(exception); }}, true});
}

void PromiseBase::Uncaught(const ExceptionPtr& exception) {
  {
    std::lock_guard guard(lock);
    if (taken) return;
  }
  auto& thrown = Watchers().UncaughtExceptionThrown;
  // With nobody listening, the exception leaves the call that settled the promise, or Done itself
  // if the promise had already failed.
  if (thrown.Empty()) exception.Throw();
  thrown(*this, exception);
}

void PromiseBase::SetProgress(float value) {
  std::vector<Callback<float>> handlers;
  {
    std::lock_guard guard(lock);
    if (State() != PromiseState::Pending)
      throw PromiseException("Failed to set progress, invalid promise state " +
                             std::string(EnumName(State())));
    progress = value;
    // A copy, so that handlers can add others or settle the promise while the loop runs.
    handlers = progressHandlers;
  }
  for (auto& handler : handlers) handler(value);
}

void PromiseBase::RequestCancel() {
  if (State() == PromiseState::Pending) CancelRequested();
}

void PromiseBase::ClearPromiseHandlers() {
  std::vector<CatchHandler> catches;
  std::vector<Callback<float>> progresses;
  std::vector<Callback<>> finals;
  {
    // What the handlers hold may end with them and look back at this promise: not under the lock.
    std::lock_guard guard(lock);
    // The lists are declared before the guard's block, so what they took over is destroyed after
    // the lock is released.
    catches.swap(catchHandlers);
    progresses.swap(progressHandlers);
    finals.swap(finallyHandlers);
    taken = false;
  }
  CancelRequested.Clear();
}

void PromiseBase::AddFinally(Callback<> handler) {
  if (!handler) throw NullReferenceException("Finally() callback can not be null");
  {
    std::lock_guard guard(lock);
    // State and list are looked at under one lock; otherwise a handler could enter the list after
    // it was run and never be called.
    if (State() == PromiseState::Pending) return finallyHandlers.push_back(std::move(handler));
  }
  handler();
}

void PromiseBase::AddWatcher(Callback<> watcher) {
  {
    std::lock_guard guard(lock);
    if (State() == PromiseState::Pending) return settledWatchers.push_back(std::move(watcher));
  }
  watcher();
}

void PromiseBase::AddProgress(Callback<float> handler) {
  std::lock_guard guard(lock);
  // A promise that is settled makes no more progress, so a late handler is dropped.
  if (State() == PromiseState::Pending && handler) progressHandlers.push_back(std::move(handler));
}

void PromiseBase::AddFail(CatchHandler handler) {
  if (!handler.callback) return;
  {
    std::lock_guard guard(lock);
    if (State() == PromiseState::Pending) return catchHandlers.push_back(std::move(handler));
    // A resolved promise can't fail any more, so the handler would never be called.
    if (State() == PromiseState::Resolved) return;
  }
  // The error no longer changes once the promise has failed, so it can be read without the lock.
  if (handler.Takes(*error)) handler.callback(error);
}
