// One way to listen to anything: a callback names its owner and is never called after the owner's end.
//   button->onClick.Add({*this, &Shop::Buy});        button->onClick.Add({*this, [this] { Buy(3); }});
#pragma once

#include <cstring>
#include <functional>
#include <string>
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
    requires std::derived_from<O, Tracked> && std::invocable<F&, A...>
  Callback(const O& owner, F function) : owner(owner.Life()), function(std::move(function)) {}
  template <class O, class C, class R>
    requires std::derived_from<O, C> && std::derived_from<O, Tracked>
  Callback(O& owner, R (C::*method)(A...)) : owner(owner.Life()), method(sizeof(method), '\0') {
    std::memcpy(this->method.data(), &method, sizeof(method));
    function = [&owner, method](A... a) { (owner.*method)(std::forward<A>(a)...); };
  }

  bool Alive() const { return owner.Alive(); }
  LifeRef Owner() const { return owner; }
  explicit operator bool() const { return bool(function); }
  // Nothing once the owner is gone.
  void operator()(A... a) const {
    if (function && owner.Alive()) function(std::forward<A>(a)...);
  }
  // The same method of the same owner. Lambdas equal nothing.
  bool operator==(const Callback& o) const { return !method.empty() && owner == o.owner && method == o.method; }

 private:
  LifeRef owner;
  std::string method;  // the bytes of the member pointer
  std::function<void(A...)> function;
};

// A list of callbacks, called in the order added. Those there at the start of a call are called, unless they
// left meanwhile; what one throws is logged and the others still hear.
template <class... A>
class Event {
 public:
  using Listener = std::uint64_t;

  Listener Add(Callback<A...> callback) {
    entries.push_back({++last, std::move(callback)});
    return last;
  }
  void Remove(Listener id) {
    std::erase_if(entries, [&](auto& e) { return e.id == id; });
  }
  void Remove(const Callback<A...>& same) {
    std::erase_if(entries, [&](auto& e) { return e.callback == same; });
  }
  void RemoveOwner(const Tracked& owner) {
    std::erase_if(entries, [&](auto& e) { return e.callback.Owner() == owner.Life(); });
  }
  void Clear() { entries.clear(); }
  bool Empty() const { return entries.empty(); }

  void operator()(A... a) {
    std::erase_if(entries, [](auto& e) { return !e.callback.Alive(); });
    auto present = entries;
    for (auto& e : present)
      if (Has(e.id)) Guard("a listener", [&] { e.callback(a...); });
  }

 private:
  struct Entry {
    Listener id;
    Callback<A...> callback;
  };
  bool Has(Listener id) const {
    for (auto& e : entries)
      if (e.id == id) return true;
    return false;
  }
  std::vector<Entry> entries;
  Listener last = 0;
};
