// A scene component that exists once, like a Singleton, but without an interface, and made anew after it was
// destroyed. A derived OnCreate calls this one.
#pragma once

#include "engine/Engine.h"
#include "engine/Scene.h"

template <class T>
class SingletonBehaviour : public Component {
 public:
  static Ref<T> Instance() {
    auto& instance = Engine::Get().Part<State>().instance;
    if (!instance) {
      auto object = NewObject("(singleton) " + std::string(TypeName<T>()));
      instance = object->Add<T>();
      KeepAcrossScenes(object);
    }
    return instance;
  }
  void OnCreate() override {
    auto& instance = Engine::Get().Part<State>().instance;
    if (!instance) instance = Ref<T>(static_cast<T*>(this));
  }

 private:
  struct State {
    Ref<T> instance;
  };
};
