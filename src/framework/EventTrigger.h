// A sticky event: whoever listens late is called at once with the last element dispatched. The service that
// announces it owns the trigger and hands it out.
//   EventTrigger<> ProvideReady;              EventTrigger<std::string> OnLogout;
//   provider.ProvideReady.OnEvent.Add(*this, &Launch::ProviderIsReady);
//   login.OnLogin().OnFail.Add(*this, [this](const Exception& e) { … });
//   trigger.Dispatch(…);   trigger.Fail(exception);
// Any thread. Listeners run under the list's lock, newest first, on the thread that dispatches (late ones
// on the thread that adds them). What a listener throws reaches the dispatcher: older listeners are not
// called, and the trigger remembers what it did before.
#pragma once

#include <mutex>
#include <optional>
#include <tuple>

#include "engine/Callback.h"
#include "framework/Exception.h"

template <class... T>
class EventTrigger {
  template <class A>
  using Pass = std::conditional_t<std::is_scalar_v<A> || std::is_reference_v<A>, A, const A&>;

 public:
  // A method of an owner is on a list once at most. Listeners leave with their owner, or by Remove.
  template <class... A>
  class Listeners {
   public:
    void Add(Callback<A...> listener) {
      std::lock_guard guard(lock);
      if (event.Has(listener)) return;
      event.Add(listener);
      // A copy: the listener may dispatch again.
      if (auto element = last) std::apply(listener, *element);
    }
    template <class O, class F>
    void Add(O& owner, F listener) {
      Add(Callback<A...>(owner, std::move(listener)));
    }
    template <class O, class M>
    void Remove(O& owner, M method) {
      std::lock_guard guard(lock);
      event.Remove(owner, method);
    }
    void RemoveOwner(const Tracked& owner) {
      std::lock_guard guard(lock);
      event.RemoveOwner(owner);
    }

   private:
    friend class EventTrigger;
    std::recursive_mutex lock;
    Event<A...> event;
    template <class X>
    using Keep =
        std::conditional_t<std::is_same_v<X, const std::remove_cvref_t<X>&>, std::remove_cvref_t<X>, X>;
    std::optional<std::tuple<Keep<A>...>> last;
  };

  Listeners<Pass<T>...> OnEvent;
  Listeners<const ExceptionPtr&> OnFail;  // not sticky

  void Dispatch(Pass<T>... element) {
    std::lock_guard guard(OnEvent.lock);
    OnEvent.event.RaiseNewestFirst(element...);
    OnEvent.last.emplace(element...);
  }
  void Fail(const ExceptionPtr& exception) {
    std::lock_guard guard(OnFail.lock);
    OnFail.event.RaiseNewestFirst(exception);
  }
};

template <class... T>
using IEventTrigger = EventTrigger<T...>;
