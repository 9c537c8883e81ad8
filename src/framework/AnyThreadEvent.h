// An event that any thread may join, leave and raise. Those who listen when a call begins are called, on
// the thread that calls. Within one thread, `Event` is cheaper.
#pragma once

#include <atomic>
#include <mutex>

#include "engine/Callback.h"

template <class... A>
class AnyThreadEvent {
 public:
  void Add(Callback<A...> callback) {
    Change([&](List& list) {
      std::erase_if(list, [](auto& c) { return !c.Alive(); });
      list.push_back(std::move(callback));
    });
  }
  template <class O, class F>
  void Add(O& owner, F function) {
    Add(Callback<A...>(owner, std::move(function)));
  }
  template <class O, class M>
  void Remove(O& owner, M method) {
    Change([same = Callback<A...>(owner, method)](List& list) {
      if (auto it = std::find(list.begin(), list.end(), same); it != list.end()) list.erase(it);
    });
  }
  void RemoveOwner(const Tracked& owner) {
    Change([life = owner.Life()](List& list) {
      std::erase_if(list, [&](auto& c) { return c.Owner() == life; });
    });
  }
  void Clear() {
    if (!Empty()) Change([](List& list) { list.clear(); });
  }
  bool Empty() const { return !any.load(std::memory_order_acquire); }

  // What one throws is logged and the others still hear.
  void operator()(A... a) const {
    if (Empty()) return;
    std::shared_ptr<const List> present;
    {
      std::lock_guard guard(lock);
      present = list;
    }
    for (auto& callback : *present) Guard("a listener", [&] { callback(a...); });
  }

 private:
  using List = std::vector<Callback<A...>>;
  template <class F>
  void Change(F change) {
    std::lock_guard guard(lock);
    auto next = list ? std::make_shared<List>(*list) : std::make_shared<List>();
    change(*next);
    any.store(!next->empty(), std::memory_order_release);
    list = std::move(next);
  }

  mutable std::mutex lock;
  std::shared_ptr<const List> list;
  std::atomic<bool> any{false};
};
