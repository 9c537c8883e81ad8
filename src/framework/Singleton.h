// A scene component that exists once, behind its interface:
//   class DataManager : public Singleton<IDataManager, DataManager>
//   DataManager::Instance()->LoadSections();
// Found in the scene, or made on first use and then kept across scenes. Once the component is destroyed,
// Instance is none until the game starts anew. A derived OnDestroy calls this one.
#pragma once

#include "engine/Engine.h"
#include "engine/Scene.h"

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
