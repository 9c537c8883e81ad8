// References that know when their object is gone. Everything that can be owned by the scene, or own a
// subscription, is `Tracked`; everybody else holds a `Ref<T>`, which reads as none from the moment
// its object is destroyed.
#pragma once

#include <atomic>
#include <concepts>
#include <cstdint>
#include <functional>
#include <stdexcept>
#include <type_traits>

// Thrown by `->` and `*` on an empty Ref. It costs one callback or routine, not the game.
struct EmptyRef : std::logic_error {
  EmptyRef() : std::logic_error("nothing is referred to: the object is gone or was never set") {}
};

// One entry a living object; an entry's number changes when its object dies.
namespace lives {
inline constexpr std::uint32_t Capacity = 1u << 21;
extern std::atomic<std::uint32_t> generations[Capacity];
std::uint32_t Take();                // any thread
void End(std::uint32_t index);       // references read as none from here on
void GiveBack(std::uint32_t index);  // the entry may serve another object
}  // namespace lives

// The identity of a living thing, without its type: who owns a subscription or a routine.
class LifeRef {
 public:
  LifeRef() = default;
  bool Alive() const {
    return index != 0 && lives::generations[index].load(std::memory_order_acquire) == generation;
  }
  bool Given() const { return index != 0; }
  bool operator==(const LifeRef&) const = default;
  std::uint64_t Key() const { return std::uint64_t(index) << 32 | generation; }

 private:
  friend class Tracked;
  std::uint32_t index = 0, generation = 0;
};

// Base of scene objects and components, and of plain classes that subscribe to something: every
// subscription names its owner and ends with it.
class Tracked {
 public:
  Tracked() : index(lives::Take()) {}
  Tracked(const Tracked&) : Tracked() {}
  Tracked& operator=(const Tracked&) { return *this; }
  virtual ~Tracked() {
    if (!ended) lives::End(index);
    lives::GiveBack(index);
  }
  // Once it has ended this is still the identity it had, so that what is begun in its name is known as dead.
  LifeRef Life() const {
    LifeRef r;
    r.index = index;
    r.generation = lives::generations[index].load(std::memory_order_relaxed) - (ended ? 1 : 0);
    return r;
  }

 protected:
  // From now on every reference to this object reads as none.
  void EndLife() {
    if (!ended) lives::End(index);
    ended = true;
  }

 private:
  std::uint32_t index;
  bool ended = false;
};

// Owns subscriptions that belong to nobody in particular and capture nothing that could end before them.
extern const Tracked Always;

template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T& object) : target(&object), life(object.Life()) {}
  Ref(T* object) {
    if (object) *this = Ref(*object);
  }
  template <class D>
  requires(!std::same_as<D, T> && std::convertible_to<D*, T*>) Ref(const Ref<D>& other)
      : target(other.Get()), life(target ? other.Life() : LifeRef()) {}

  T* Get() const { return life.Alive() ? target : nullptr; }
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (!life.Alive()) throw EmptyRef();
    return *target;
  }
  explicit operator bool() const { return life.Alive(); }
  // Two references are equal when both read as none or both name the same living object.
  friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
  friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }
  LifeRef Life() const { return life; }
  // To a copy of the same thing that lies so many bytes further.
  void MoveTo(std::ptrdiff_t shift, LifeRef copy) {
    target =
        reinterpret_cast<T*>(reinterpret_cast<char*>(const_cast<std::remove_const_t<T>*>(target)) + shift);
    life = copy;
  }

  // The same object seen as another type, or none.
  template <class U>
  Ref<U> As() const {
    Ref<U> r;
    if (T* object = Get())
      if (U* other = dynamic_cast<U*>(object)) r.target = other, r.life = life;
    return r;
  }

 private:
  template <class U>
  friend class Ref;

  T* target = nullptr;
  LifeRef life;
};

template <class T>
struct std::hash<Ref<T>> {
  std::size_t operator()(const Ref<T>& r) const { return std::hash<std::uint64_t>()(r.Life().Key()); }
};
