// The outcome of something that takes time: pending, then once and for all resolved (with a value) or failed.
//
//   IPromise<Profile> LoadProfile(std::string id);       // how everyone holds a promise
//   LoadProfile(id)
//       ->Then(*this, [this](const Profile& p) { Show(p); })      // gives the same promise
//       ->Catch<TimeoutException>(*this, &Friends::ShowRetry)     // by the failure's type; Catch(…): all
//       ->Finally(*this, [this] { spinner->Hide(); });
//   Profile p = co_await LoadProfile(id);                // in a routine; a failure is thrown there
//
//   A new promise, for the value turned into another, and for what is asked next:
//   auto name = promise->Then<std::string>(*this, [](const Profile& p) { return p.name; });
//   auto picture = promise->ContinueWith(*this, [this](const Profile& p) { return Load(p.url); });
//
//   auto promise = NewPromise<Profile>();
//   …  promise->Resolve(profile);  or  promise->Fail(TimeoutException("…"));
//
// Every handler names its owner and is silent once the owner is gone. Handlers run inside the call that
// settles the promise, on its thread, or inside the call that adds them when it is settled. What must reach
// the game from another thread goes through the ThreadSynchronizer. Any thread may settle, ask and add.
#pragma once

#include <fmt/core.h>

#include <atomic>
#include <memory>
#include <mutex>
#include <variant>
#include <vector>

#include "engine/Routine.h"
#include "framework/AnyThreadEvent.h"
#include "framework/Exception.h"

enum class PromiseState { Pending, Resolved, Failed };

// What a promise announces to PromiseStateChanged.
enum class TransistionState {
  Initialized,
  ResolvedBeforeCallbacks,
  ResolvedAfterCallbacks,
  FailedBeforeCallbacks,
  FailedAfterCallbacks
};

struct PromiseException : Exception {
  using Exception::Exception;
};
struct PromiseCanceledException : PromiseException {
  using PromiseException::PromiseException;
};

template <class T>
class Promise;
class PromiseBase;
template <class T = void>
using IPromise = std::shared_ptr<Promise<T>>;
using IPromiseBase = std::shared_ptr<PromiseBase>;

class PromiseBase : public std::enable_shared_from_this<PromiseBase> {
 public:
  explicit PromiseBase(std::string name = {}) : Name(std::move(name)) {}
  PromiseBase(const PromiseBase&) = delete;
  virtual ~PromiseBase() = default;

  std::string Name;  // for whoever debugs

  PromiseState State() const { return state.load(std::memory_order_acquire); }
  ExceptionPtr Error() const;  // none unless it failed

  void Fail(ExceptionPtr exception);

  // The end of a chain: a failure that no other handler takes goes to UncaughtExceptionThrown or, when
  // nobody listens there, is thrown out of the call that fails the promise.
  void Done();

  void SetProgress(float progress);  // while pending
  float GetProgress() const { return progress.load(std::memory_order_relaxed); }

  // Asks whoever works on it to give up; changes nothing by itself.
  void RequestCancel();
  AnyThreadEvent<> CancelRequested;

  // ---- Handlers, when the kind of promise doesn't matter.
  template <class O, class F>
  void AddFinallyHandler(O& owner, F handler) {
    AddFinally({owner, std::move(handler)});
  }
  // After all other handlers, also when one of them has thrown: for queues and waits that must go on.
  template <class O, class F>
  void WhenSettled(O& owner, F watcher) {
    AddWatcher({owner, std::move(watcher)});
  }
  template <class O, class F>
  void AddProgressHandler(O& owner, F handler) {
    AddProgress({owner, std::move(handler)});
  }
  template <class E = Exception, class O, class F>
  void AddFailHandler(O& owner, F handler) {
    if constexpr (std::is_same_v<E, Exception>) {
      AddFail({nullptr, {owner, std::move(handler)}});
    } else {
      Callback<const E&> typed(owner, std::move(handler));
      AddFail({[](const Exception& e) { return dynamic_cast<const E*>(&e) != nullptr; },
               {owner, [typed](const ExceptionPtr& e) { typed(*e.As<E>()); }}});
    }
  }
  virtual void ClearPromiseHandlers();

  // ---- For diagnostics: all promises, on the thread where it happens.
  struct Watch {
    AnyThreadEvent<PromiseBase&, TransistionState> PromiseStateChanged;
    AnyThreadEvent<PromiseBase&, const ExceptionPtr&> UncaughtExceptionThrown;
  };
  static Watch& Watchers();

 protected:
  struct CatchHandler {
    bool (*accepts)(const Exception&) = nullptr;  // none: every failure
    Callback<const ExceptionPtr&> callback;
    bool done = false;  // stands for the end of a chain
    bool Takes(const Exception& e) const { return callback.Alive() && (!accepts || accepts(e)); }
  };

  void AddFinally(Callback<> handler);
  void AddProgress(Callback<float> handler);
  void AddFail(CatchHandler handler);
  void Announce(TransistionState transition);
  // Held by the caller: `lock`. Throws when the promise is settled.
  void MustBePending(const std::string& value) const;
  void RunResolved();
  virtual void RunResolveHandlers() = 0;

  mutable std::mutex lock;
  // Lists grow only while pending, under the lock; from then on only the settling call touches them.
  std::atomic<PromiseState> state{PromiseState::Pending};

 private:
  struct Clearing;
  void AddWatcher(Callback<> watcher);
  void Uncaught(const ExceptionPtr& exception);

  std::atomic<float> progress{0};
  ExceptionPtr error;
  bool taken = false;  // some handler took the failure
  std::vector<CatchHandler> catchHandlers;
  std::vector<Callback<float>> progressHandlers;
  std::vector<Callback<>> finallyHandlers, settledWatchers;
};

// The value, and the shape of handlers that take it. Promise<> has none.
template <class T>
struct PromiseValue {
  using Argument = T;
  using Handler = Callback<const T&>;
  void Call(const Handler& handler) const { handler(value); }
  template <class F>
  decltype(auto) Give(F& function) const {
    if constexpr (std::invocable<F&, const T&>)
      return function(value);
    else
      return function();
  }
  std::string Text() const {
    if constexpr (fmt::is_formattable<T>::value)
      return fmt::format("{}", value);
    else
      return "of its own type";
  }
  T value{};
};
template <>
struct PromiseValue<void> {
  using Argument = std::monostate;
  using Handler = Callback<>;
  void Call(const Handler& handler) const { handler(); }
  template <class F>
  decltype(auto) Give(F& function) const {
    return function();
  }
};

template <class T = void>
class Promise : public PromiseBase {
 public:
  using Argument = typename PromiseValue<T>::Argument;
  using Handler = typename PromiseValue<T>::Handler;

  explicit Promise(std::string name = {}) : PromiseBase(std::move(name)) {
    Announce(TransistionState::Initialized);
  }

  static IPromise<T> Resolved(Argument value) {
    auto promise = std::make_shared<Promise>();
    promise->Resolve(std::move(value));
    return promise;
  }
  static IPromise<> Resolved() requires std::is_void_v<T> { return Resolved({}); }
  static IPromise<T> Failed(ExceptionPtr exception) {
    auto promise = std::make_shared<Promise>();
    promise->Fail(std::move(exception));
    return promise;
  }

  void Resolve(Argument value);
  void Resolve() requires std::is_void_v<T> { Resolve(std::monostate()); }
  // The type's default until it is resolved.
  const Argument& Value() const requires(!std::is_void_v<T>) { return result.value; }
  // Lets go of the value.
  void Dispose() requires(!std::is_void_v<T>) { result.value = {}; }

  // ---- Each returns this very promise.
  template <class O, class F>
  IPromise<T> Then(O& owner, F handler) {
    static_assert(
        ReturnsNothing<O, F>(),
        "a handler of Then returns nothing; say Then<Result>(…) for a new promise, or ContinueWith for one "
        "that waits for the promise returned");
    AddResolve({owner, std::move(handler)});
    return Self();
  }
  template <class E = Exception, class O, class F>
  IPromise<T> Catch(O& owner, F handler) {
    AddFailHandler<E>(owner, std::move(handler));
    return Self();
  }
  template <class O, class F>
  IPromise<T> Finally(O& owner, F handler) {
    AddFinallyHandler(owner, std::move(handler));
    return Self();
  }
  template <class O, class F>
  IPromise<T> Progress(O& owner, F handler) {
    AddProgressHandler(owner, std::move(handler));
    return Self();
  }
  using PromiseBase::Done;
  template <class O, class F>
  void Done(O& owner, F handler) {
    Then(owner, std::move(handler));
    Done();
  }

  // ---- Each returns a new promise, which fails as this one does. It fails with PromiseCanceledException
  // when the owner is gone before its function could run; it stays pending when the function throws.
  template <class R, class O, class F>
  IPromise<R> Then(O& owner, F function) {
    auto next = std::make_shared<Promise<R>>();
    Derive(owner, next, [this, next, function = Bound(owner, std::move(function))]() mutable {
      next->Resolve(result.Give(function));
    });
    return next;
  }
  // function: gives the promise to go on with.
  template <class O, class F>
  auto ContinueWith(O& owner, F function) {
    auto bound = Bound(owner, std::move(function));
    using Next = decltype(result.Give(bound));
    using Derived = typename std::remove_cvref_t<Next>::element_type;
    auto next = std::make_shared<Promise<typename Derived::ValueType>>();
    Derive(owner, next, [this, next, function = std::move(bound)]() mutable {
      auto inner = result.Give(function);
      if (!inner) throw NullReferenceException("the function of ContinueWith() gave no promise");
      if constexpr (std::is_void_v<typename Derived::ValueType>)
        inner->Then(Always, [next] { next->Resolve(); });
      else
        inner->Then(Always, [next](auto& value) { next->Resolve(value); });
      inner->Catch(Always, [next](const ExceptionPtr& e) { next->Fail(e); });
    });
    return next;
  }

  void ClearPromiseHandlers() override {
    PromiseBase::ClearPromiseHandlers();
    std::vector<Handler> handlers;
    std::lock_guard guard(lock);
    handlers.swap(resolveHandlers);
  }

  using ValueType = T;

 protected:
  void RunResolveHandlers() override {
    for (auto& handler : resolveHandlers) result.Call(handler);
  }

 private:
  IPromise<T> Self() { return std::static_pointer_cast<Promise>(shared_from_this()); }
  void AddResolve(Handler handler);

  template <class O, class F>
  static constexpr bool ReturnsNothing() {
    if constexpr (std::is_member_function_pointer_v<F>)
      return true;  // a method has its own uses elsewhere
    else if constexpr (std::is_void_v<T>)
      return std::is_void_v<std::invoke_result_t<F&>>;
    else if constexpr (std::invocable<F&, const Argument&>)
      return std::is_void_v<std::invoke_result_t<F&, const Argument&>>;
    else
      return std::is_void_v<std::invoke_result_t<F&>>;
  }
  // A method with its object, or the function as it is.
  template <class O, class F>
  static auto Bound(O& owner, F function) {
    if constexpr (!std::is_member_function_pointer_v<F>)
      return function;
    else if constexpr (std::invocable<F, O&>)
      return [&owner, function] { return (owner.*function)(); };
    else
      return [&owner, function](const Argument& value) { return (owner.*function)(value); };
  }
  // `work` settles `next` once this promise resolves; its failure and next's cancel request are passed on.
  template <class N, class F>
  void Derive(const Tracked& owner, const std::shared_ptr<N>& next, F work) {
    AddResolve({Always, [life = owner.Life(), next, work = std::move(work)]() mutable {
                  if (life.Alive())
                    work();
                  else
                    next->Fail(PromiseCanceledException("whoever was to go on is gone"));
                }});
    AddFail({nullptr, {Always, [next](const ExceptionPtr& e) { next->Fail(e); }}});
    next->CancelRequested.Add(Always, [source = std::weak_ptr<PromiseBase>(shared_from_this())] {
      if (auto promise = source.lock()) promise->RequestCancel();
    });
  }

  PromiseValue<T> result;
  std::vector<Handler> resolveHandlers;
};

template <class T = void>
IPromise<T> NewPromise(std::string name = {}) {
  return std::make_shared<Promise<T>>(std::move(name));
}

// ----

template <class T>
void Promise<T>::Resolve(Argument value) {
  {
    std::lock_guard guard(lock);
    if constexpr (std::is_void_v<T>) {
      MustBePending({});
    } else {
      if (State() != PromiseState::Pending) MustBePending(" with value " + result.Text());
      result.value = std::move(value);
    }
    state.store(PromiseState::Resolved, std::memory_order_release);
  }
  RunResolved();
}

template <class T>
void Promise<T>::AddResolve(Handler handler) {
  {
    std::lock_guard guard(lock);
    if (State() == PromiseState::Pending) return resolveHandlers.push_back(std::move(handler));
    if (State() != PromiseState::Resolved) return;
  }
  result.Call(handler);
}

// co_await promise: goes on in the first frame that finds it settled, at once when it is settled already.
template <class T>
struct [[nodiscard]] PromiseWait {
  IPromise<T> promise;
  bool await_ready() const { return promise->State() != PromiseState::Pending; }
  void await_suspend(std::coroutine_handle<Routine::promise_type> routine) {
    Routines::WaitUntil(
        routine.promise(), [](void* self) { return static_cast<PromiseWait*>(self)->await_ready(); }, this);
  }
  T await_resume() const {
    if (promise->State() == PromiseState::Failed) promise->Error().Throw();
    if constexpr (!std::is_void_v<T>) return promise->Value();
  }
};
template <class T>
PromiseWait<T> operator co_await(std::shared_ptr<Promise<T>> promise) {
  return {std::move(promise)};
}
