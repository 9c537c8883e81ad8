// One way to listen to anything: a callback names its owner and is never called after the owner's end.
//   button->onClick.Add(*this, &Shop::Buy);        button->onClick.Add(*this, [this] { Buy(3); });
// A listener that takes no arguments hears events that carry some.
#pragma once

#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/Log.h"
#include "engine/Ref.h"

template <class... A>
class Callback {
 public:
  Callback() = default;
  template <class O, class F>
  requires std::derived_from<O, Tracked> &&
      (!std::is_member_pointer_v<F>)&&(std::invocable<F&, A...> || std::invocable<F&>)Callback(const O& owner,
                                                                                               F function)
      : owner(owner.Life()) {
    if constexpr (std::invocable<F&, A...>)
      this->function = std::move(function);
    else
      this->function = [function = std::move(function)](A...) mutable { function(); };
  }
  template <class O, class M>
  requires std::derived_from<O, Tracked> && std::is_member_function_pointer_v<M> &&
      (std::invocable<M, O&, A...> || std::invocable<M, O&>)Callback(O& owner, M method)
      : owner(owner.Life()) {
    static_assert(sizeof(method) <= sizeof(this->method));
    std::memcpy(this->method.data(), &method, sizeof(method));
    if constexpr (std::invocable<M, O&, A...>)
      function = [&owner, method](A... a) { (owner.*method)(std::forward<A>(a)...); };
    else
      function = [&owner, method](A...) { (owner.*method)(); };
  }

  bool Alive() const { return owner.Alive(); }
  LifeRef Owner() const { return owner; }
  explicit operator bool() const { return bool(function); }
  // Nothing once the owner is gone.
  void operator()(A... a) const {
    if (function && owner.Alive()) function(std::forward<A>(a)...);
  }
  // The same method of the same owner. Lambdas equal nothing.
  bool operator==(const Callback& o) const {
    return method != Method{} && owner == o.owner && method == o.method;
  }

 private:
  using Method = std::array<std::uintptr_t, 2>;  // the bytes of a member pointer
  LifeRef owner;
  Method method{};
  std::function<void(A...)> function;
};

// A list of callbacks, called in the order added. Those there at the start of a call are called, unless they
// left meanwhile. A listener may add and remove others, and may end the object that holds the event.
template <class... A>
class Event {
 public:
  using Listener = std::uint64_t;

  Event() = default;
  Event(const Event&) = delete;
  ~Event() { Clear(); }

  Listener Add(Callback<A...> callback) {
    if (!list) list = std::make_shared<List>();
    if (list->entries.size() == list->entries.capacity()) list->Sweep();
    list->entries.push_back(std::make_unique<Entry>(++last, std::move(callback)));
    return last;
  }
  template <class O, class F>
  Listener Add(O& owner, F function) {
    return Add(Callback<A...>(owner, std::move(function)));
  }
  void Remove(Listener id) {
    RemoveIf([&](Entry& e) { return e.id == id; });
  }
  void Remove(const Callback<A...>& same) {
    RemoveIf([&](Entry& e) { return e.callback == same; });
  }
  template <class O, class M>
  void Remove(O& owner, M method) {
    Remove(Callback<A...>(owner, method));
  }
  void RemoveOwner(const Tracked& owner) {
    RemoveIf([life = owner.Life()](Entry& e) { return e.callback.Owner() == life; });
  }
  void Clear() {
    RemoveIf([](Entry&) { return true; });
  }
  bool Has(const Callback<A...>& same) const {
    if (list)
      for (auto& e : list->entries)
        if (e->Present() && e->callback == same) return true;
    return false;
  }
  bool Empty() const {
    if (list)
      for (auto& e : list->entries)
        if (e->Present()) return false;
    return true;
  }

  // What one throws is logged and the others still hear.
  void operator()(A... a) {
    Walk(false, [&](Callback<A...>& callback) { Guard("a listener", [&] { callback(a...); }); });
  }
  // What one throws leaves this call, and those after it don't hear.
  void Raise(A... a) {
    Walk(false, [&](Callback<A...>& callback) { callback(a...); });
  }
  void RaiseNewestFirst(A... a) {
    Walk(true, [&](Callback<A...>& callback) { callback(a...); });
  }

 private:
  struct Entry {
    Listener id;  // 0: has left
    Callback<A...> callback;
    Entry(Listener id, Callback<A...> callback) : id(id), callback(std::move(callback)) {}
    bool Present() const { return id != 0 && callback.Alive(); }
  };
  struct List {
    std::vector<std::unique_ptr<Entry>> entries;
    int walks = 0;
    void Sweep() {
      if (walks == 0) std::erase_if(entries, [](auto& e) { return !e->Present(); });
    }
  };

  template <class Which>
  void RemoveIf(Which which) {
    if (!list) return;
    for (auto& e : list->entries)
      if (which(*e)) e->id = 0;
    list->Sweep();
  }
  template <class Call>
  void Walk(bool newestFirst, Call call) {
    if (!list) return;
    struct Walking {
      std::shared_ptr<List> list;  // outlives the event
      explicit Walking(std::shared_ptr<List> l) : list(std::move(l)) { list->walks++; }
      ~Walking() {
        list->walks--;
        list->Sweep();
      }
    } walking(list);
    auto& entries = walking.list->entries;
    for (std::size_t i = 0, count = entries.size(); i < count; i++) {
      Entry& e = *entries[newestFirst ? count - 1 - i : i];
      if (e.Present()) call(e.callback);
    }
  }

  std::shared_ptr<List> list;
  Listener last = 0;
};
