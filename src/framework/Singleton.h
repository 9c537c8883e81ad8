// Scene components that exist once.
#pragma once

#include "engine/Engine.h"
#include "engine/Scene.h"

//   class DataManager : public Singleton<IDataManager, DataManager>
//   DataManager::Instance()->LoadSections();
// Found in the scene, or made on first use and then kept across scenes. Once the component is destroyed,
// Instance is none until the game starts anew. A derived OnDestroy calls this one.
template <class I, class T>
class Singleton : public Component, public I {
 public:
  static Ref<I> Instance() {
    State& state = Engine::Get().Part<State>();
    if (state.applicationIsQuitting) return {};
    if (!state.instance) state.instance = FindLoaded<T>();
    if (!state.instance) {
      auto object = NewObject(std::string(TypeName<T>()));
      state.instance = object->Add<T>();
      KeepAcrossScenes(object);
    }
    return state.instance.template As<I>();
  }
  void OnDestroy() override { Engine::Get().Part<State>().applicationIsQuitting = true; }

 private:
  struct State {
    Ref<T> instance;
    bool applicationIsQuitting = false;
  };
};

// The same without an interface, made anew after it was destroyed. A derived OnCreate calls this one.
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
