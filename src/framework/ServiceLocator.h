// How the game's classes reach their services:
//   LazySLV<IMessageHub> _hub{"Game"};   …   _hub->SendMessage(…);
// The start-up code gives the composition root to ServiceLocator::SetServiceLocatorProvider, once.
#pragma once

#include <memory>
#include <string>

#include "framework/EventTrigger.h"
#include "framework/ServiceContainer.h"

class IServiceLocatorProvider {
 public:
  virtual ~IServiceLocatorProvider() = default;
  virtual std::shared_ptr<Container> Build() = 0;
  virtual void PostBuildProcess() = 0;  // the container answers by now
  EventTrigger<> ProvideReady;          // the services are ready for use
};

// Base of the composition root, which registers the services on `_builder` in `Configure`.
class ServiceLocatorProviderProvider : public IServiceLocatorProvider {
 public:
  std::shared_ptr<Container> Build() override;

 protected:
  virtual void Configure() = 0;  // runs once
  ContainerBuilder& Builder();   // configured

  ContainerBuilder _builder;

 private:
  bool _inititalized = false;
};

class ServiceLocator {
 public:
  static void SetServiceLocatorProvider(IServiceLocatorProvider& provider);

  // None before there is a container; throws ResolutionException when nobody registered T.
  template <class T>
  static std::shared_ptr<T> Resolve() {
    return state.container ? state.container->Resolve<T>() : nullptr;
  }
  // None also when nobody registered T: for what the game can do without.
  template <class T>
  static std::shared_ptr<T> Find() {
    return state.container && state.container->Has<T>() ? state.container->Resolve<T>() : nullptr;
  }
  // In a scope with that tag, open for this call only.
  template <class T>
  static std::shared_ptr<T> Resolve(const std::string& context) {
    return state.container ? state.container->BeginScope(context)->Resolve<T>() : nullptr;
  }

  struct State {
    std::shared_ptr<Container> container;
  };
  static inline State state;
};

// A field that finds its service on first use and keeps it. Main thread.
template <class T>
class LazySLV {
 public:
  LazySLV() = default;
  LazySLV(const char* context) : _context(context), _hasContext(true) {}
  LazySLV(std::shared_ptr<T> value) : _variable(std::move(value)), _initialized(true) {}
  // Not owned: for tests.
  LazySLV(T& value) : LazySLV(std::shared_ptr<T>(std::shared_ptr<void>(), &value)) {}

  // None while there is no container; then the next read tries again.
  T* Value() const {
    T* value = _variable.get();
    return value || _initialized ? value : Find();
  }
  T* operator->() const {
    T* value = _variable.get();
    return value ? value : &**this;
  }
  T& operator*() const {
    T* value = Value();
    if (!value) throw EmptyRef();
    return *value;
  }
  explicit operator bool() const { return Value() != nullptr; }
  std::shared_ptr<T> Shared() const { return Value() ? _variable : nullptr; }
  void Reset() {
    _variable.reset();
    _initialized = false;
  }

 private:
  T* Find() const {
    _variable = _hasContext ? ServiceLocator::Resolve<T>(_context) : ServiceLocator::Resolve<T>();
    _initialized = _variable != nullptr;
    return _variable.get();
  }
  mutable std::shared_ptr<T> _variable;
  mutable bool _initialized = false;
  const char* _context = "";
  bool _hasContext = false;
};
