// Makes and keeps the game's services. Each subsystem names its own in a plain function that the
// composition root calls. An interface has one real service: of two the later counts, and that is logged.
//
//   void RegisterStore(ContainerBuilder& builder) {
//     builder.Register<StoreCatalogue>().As<IStoreCatalogue>().SingleInstance();
//     builder.Register<GetSku>().As<IGetSku>();                                        // a new one per use
//     builder.RegisterFactory([](Container& c) { return LoadShopAsset(); }).SingleInstance();
//     builder.RegisterInstance(std::make_shared<ClientInfo>()).As<IClientInfo>();   // or a component: *it
//     builder.StandIn<NoAds>().As<IAdsManager>();                                      // unless there is a real one
//     builder.RegisterDecorator<IHttpService>([](Container& c, std::shared_ptr<IHttpService> inner) {…});
//   }
//
// A registered type is constructed with its dependencies: constructor parameters of the form
// std::shared_ptr<IService> are resolved. Without As, a registration answers for its own type.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <typeindex>
#include <vector>

#include "framework/Exception.h"

struct ResolutionException : Exception {
  using Exception::Exception;
};

class Container;
class ContainerBuilder;

namespace services {
using Any = std::shared_ptr<void>;
struct Registration;
enum class Rank { STAND_IN, REAL, REPLACEMENT };  // the highest answers

// Stands for whatever service a constructor asks for.
struct Injected {
  Container* container;
  template <class T>
  operator std::shared_ptr<T>() const;
};
template <std::size_t>
using One = const Injected&;
template <class T, std::size_t... I>
constexpr bool Takes(std::index_sequence<I...>) {
  return std::is_constructible_v<T, One<I>...>;
}
inline constexpr std::size_t MostParameters = 10;

// With as many dependencies as one of its constructors takes.
template <class T, std::size_t N = MostParameters>
std::shared_ptr<T> Create(Container& container) {
  if constexpr (Takes<T>(std::make_index_sequence<N>())) {
    return [&]<std::size_t... I>(std::index_sequence<I...>) {
      Injected any{&container};
      return std::make_shared<T>(((void)I, std::as_const(any))...);
    }
    (std::make_index_sequence<N>());
  } else {
    static_assert(N > 0, "no constructor takes only services: register a factory");
    if constexpr (N > 0) return Create<T, N - 1>(container);
  }
}
}  // namespace services

// What follows Register…: for whom it answers, and how long an object lives. The last word on a point counts.
template <class T>
class Registering {
 public:
  template <class I>
  requires std::convertible_to<T*, I*> Registering& As();
  Registering& SingleInstance() { return Lifetime(true, {}); }
  // One object for each scope opened with that tag, and for the scopes inside it.
  Registering& InstancePerScope(std::string tag) { return Lifetime(false, std::move(tag)); }
  // Runs for each object made, or when a ready instance is first resolved.
  Registering& OnActivated(std::function<void(T&)> hook);
  // Counts only for interfaces that no real service answers, in whatever order they are registered.
  Registering& AsStandIn() { return Rank(services::Rank::STAND_IN); }
  // Takes the place of the real service on purpose: a test's twin.
  Registering& Replacing() { return Rank(services::Rank::REPLACEMENT); }
  // Created as soon as the container is built, in the order of registration.
  Registering& AutoActivate();

 private:
  friend class ContainerBuilder;
  explicit Registering(std::shared_ptr<services::Registration> r) : registration(std::move(r)) {}
  Registering& Lifetime(bool single, std::string tag);
  Registering& Rank(services::Rank rank);
  std::shared_ptr<services::Registration> registration;
};

class ContainerBuilder {
 public:
  template <class T>
  Registering<T> Register() {
    return Add<T>([](Container& c) -> services::Any { return services::Create<T>(c); });
  }
  template <class T>
  Registering<T> StandIn() {
    return Register<T>().SingleInstance().AsStandIn();
  }
  // make: a function of a Container& that gives a std::shared_ptr.
  template <class F>
  auto RegisterFactory(F make) {
    using T = typename std::invoke_result_t<F&, Container&>::element_type;
    return Add<T>([make = std::move(make)](Container& c) -> services::Any { return make(c); });
  }
  // Several registrations may share one object; each activates it for itself.
  template <class T>
  Registering<T> RegisterInstance(std::shared_ptr<T> instance) {
    return Add<T>([instance = std::move(instance)](Container&) -> services::Any { return instance; })
        .SingleInstance();
  }
  // Owned elsewhere, for as long as the container lives: a component that is kept across scenes.
  template <class T>
  requires(!std::is_const_v<T>) Registering<T> RegisterInstance(T& instance) {
    return RegisterInstance(std::shared_ptr<T>(std::shared_ptr<void>(), &instance));
  }
  // Wraps what any registration of the interface gives; later decorators around earlier ones.
  template <class I>
  void RegisterDecorator(std::function<std::shared_ptr<I>(Container&, std::shared_ptr<I>)> wrap) {
    Decorate(typeid(I), [wrap = std::move(wrap)](Container& c, services::Any inner) -> services::Any {
      return wrap(c, std::static_pointer_cast<I>(inner));
    });
  }

  std::unique_ptr<Container> Build() const;

 private:
  friend class Container;
  using Make = std::function<services::Any(Container&)>;
  using Wrap = std::function<services::Any(Container&, services::Any)>;

  template <class T>
  Registering<T> Add(Make make) {
    return Registering<T>(Add(typeid(T), std::move(make)));
  }
  std::shared_ptr<services::Registration> Add(std::type_index type, Make make);
  void Decorate(std::type_index service, Wrap wrap);
  std::vector<std::string> Rivals() const;

  std::vector<std::shared_ptr<services::Registration>> registrations;
  std::map<std::type_index, std::vector<Wrap>> decorators;
};

// Any thread; a service is created by the first who asks for it, while others wait.
class Container {
 public:
  ~Container();

  // Throws ResolutionException when nobody registered it, or when services need each other in a circle.
  template <class T>
  std::shared_ptr<T> Resolve() {
    return std::static_pointer_cast<T>(Resolve(typeid(T)));
  }
  template <class T>
  bool Has() const {
    return Has(typeid(T));
  }
  // Every interface that is answered: for the test that all of them can be made.
  std::vector<std::type_index> Services() const;
  services::Any Resolve(std::type_index service);
  const std::vector<std::string>& Rivals() const;  // a line for each interface with two real services
  // Objects made once per scope live as long as this scope, or as long as someone holds them.
  std::unique_ptr<Container> BeginScope(std::string tag);

 private:
  friend class ContainerBuilder;
  struct Shared;
  Container(std::shared_ptr<Shared> shared, Container* parent, std::string tag);

  bool Has(std::type_index service) const;
  services::Any ObjectOf(services::Registration& registration);
  // The scope that keeps a registration's object; none when each use makes its own.
  Container* Keeper(const services::Registration& registration);

  std::shared_ptr<Shared> shared;
  Container* parent;
  std::string tag;
  // Made once in this scope: plain objects, and as seen through a decorated interface.
  std::map<const services::Registration*, services::Any> objects;
  std::map<std::pair<const services::Registration*, std::type_index>, services::Any> decorated;
  std::vector<services::Any> inOrder;  // the latest goes first
};

// ----

template <class T>
services::Injected::operator std::shared_ptr<T>() const {
  return container->Resolve<T>();
}

struct services::Registration {
  struct Service {
    std::type_index type;
    Any (*cast)(const Any& object);  // none: the type itself
  };
  std::type_index type;
  std::function<Any(Container&)> make;
  std::vector<Service> services;  // empty: the type itself
  std::vector<std::function<void(const Any&)>> hooks;
  bool single = false, autoActivate = false, underWay = false;
  std::string scope;
  Rank rank = Rank::REAL;
};

template <class T>
template <class I>
requires std::convertible_to<T*, I*> Registering<T>
&Registering<T>::As() {
  registration->services.push_back({typeid(I), [](const services::Any& object) -> services::Any {
                                      return std::shared_ptr<I>(std::static_pointer_cast<T>(object));
                                    }});
  return *this;
}
template <class T>
Registering<T>& Registering<T>::OnActivated(std::function<void(T&)> hook) {
  registration->hooks.push_back(
      [hook = std::move(hook)](const services::Any& object) { hook(*static_cast<T*>(object.get())); });
  return *this;
}
template <class T>
Registering<T>& Registering<T>::AutoActivate() {
  registration->autoActivate = true;
  return *this;
}
template <class T>
Registering<T>& Registering<T>::Lifetime(bool single, std::string tag) {
  registration->single = single;
  registration->scope = std::move(tag);
  return *this;
}
template <class T>
Registering<T>& Registering<T>::Rank(services::Rank rank) {
  registration->rank = rank;
  return *this;
}
