// Base of everything that acts in a scene. A component lives on a SceneObject, which owns it; it names its
// fields and callable operations in `Bind`, and is registered by one line in its source file:
//
//   static const Register<TipWindow> type;
#pragma once

#include "engine/Fields.h"
#include "engine/Ref.h"
#include "engine/Routine.h"
#include "engine/SceneObject.h"

struct ComponentType;

class Component : public Tracked {
 public:
  Component();
  Component(const Component&) = delete;

  // ---- The life of a component, in this order. What is inactive gets OnCreate and OnEnable at its first
  // activation.
  virtual void OnCreate() {}  // the whole tree with its fields is there; the creator has not gone on yet
  virtual void OnEnable() {}
  virtual void OnStart() {}      // once, before the first update and before it is first drawn
  virtual void OnUpdate();       // every frame while active and enabled
  virtual void OnFixedUpdate();  // every 0.02 s of game time
  virtual void OnDisable() {}
  virtual void OnDestroy() {}                          // references still read
  virtual void OnPause(bool paused) { (void)paused; }  // the program is hidden, or back

  virtual void Bind(Fields& f) { (void)f; }

  Ref<SceneObject> Owner() const { return owner; }
  const ComponentType& Type() const { return *type; }
  bool Enabled() const { return enabled; }
  void SetEnabled(bool enable);
  bool ActiveAndEnabled() const;

  // Runs at once up to the first wait; ends when this component's object is deactivated or destroyed,
  // not when the component is disabled.
  RoutineHandle StartRoutine(Routine routine);

  template <class T>
  Ref<T> Get() const {
    return owner->Get<T>();
  }

 protected:
  // What it means for drawing and taps, so that nobody has to ask for its type.
  enum class Role : std::uint8_t { NONE, GRAPHIC, GROUP, CLIP, LIST };
  Role role = Role::NONE;

 private:
  friend class SceneObject;
  friend class World;
  friend class Routines;
  friend class Copier;
  friend class Stage;
  friend class HitTest;
  friend class TemplateLoader;

  SceneObject* owner = nullptr;
  const ComponentType* type = nullptr;
  bool enabled = true;
  bool created = false;    // OnCreate has run
  bool listening = false;  // OnEnable has run, OnDisable not
  bool started = false;
  bool updates = true;  // false once the base's OnUpdate answered
  bool fixedUpdates = true;
  bool inUpdates = false, inFixedUpdates = false;  // stands in the world's list
  std::uint32_t turn = 0;                          // updates run in the order of their starts
};

struct ComponentType {
  std::string_view name;
  std::unique_ptr<Component> (*create)();
  std::unique_ptr<Layout> (*bind)(Component& sample);
  const Layout& TheLayout() const;  // made from the first sample
  const struct CopyPlan& TheCopyPlan() const;

  static const ComponentType* Find(std::string_view name);
  static void Add(const ComponentType& type);
  mutable std::unique_ptr<Layout> layout;
  mutable std::shared_ptr<const CopyPlan> copyPlan;
};

template <class T>
const ComponentType& TypeOfComponent() {
  static ComponentType type{TypeName<T>(), [] { return std::unique_ptr<Component>(std::make_unique<T>()); },
                            [](Component& sample) {
                              auto layout = std::make_unique<Layout>();
                              Fields f(*layout, &sample);
                              sample.Bind(f);
                              return layout;
                            },
                            nullptr, nullptr};
  return type;
}

// Makes a component known by its class name, to content files and to AddComponent alike.
template <class T>
struct Register {
  Register() { ComponentType::Add(TypeOfComponent<T>()); }
};

template <class T>
Ref<T> SceneObject::Add() {
  return AddComponent(TypeOfComponent<T>()).template As<T>();
}

// How an argument is kept while it is passed on: a view needs a text to look at.
template <class A>
using KeptArgument =
    std::conditional_t<std::is_same_v<std::decay_t<A>, std::string_view>, std::string, std::decay_t<A>>;

template <class C, class R, class... A>
Fields& Fields::operator()(std::string_view name, R (C::*method)(A...)) {
  layout.methods.push_back(
      {name, sizeof...(A), [method](Component& self, std::span<const std::string_view> texts) {
         return [&]<std::size_t... I>(std::index_sequence<I...>) {
           std::tuple<KeptArgument<A>...> values{};
           if (!(TypeOf<KeptArgument<A>>()->read(&std::get<I>(values), texts[I]) && ...)) return false;
           C& c = static_cast<C&>(self);
           if constexpr (std::is_same_v<R, Routine>)
             c.StartRoutine((c.*method)(std::move(std::get<I>(values))...));
           else
             (c.*method)(std::move(std::get<I>(values))...);
           return true;
         }
         (std::index_sequence_for<A...>());
       }});
  return *this;
}
