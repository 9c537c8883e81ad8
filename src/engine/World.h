// The engine's inside view of all living objects: who wakes, starts and updates when. Game code uses Scene.h.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/Component.h"

class World {
 public:
  World();
  ~World();

  std::vector<std::unique_ptr<SceneObject>> roots;

  Ref<SceneObject> Adopt(std::unique_ptr<SceneObject> object, SceneObject* parent);
  std::unique_ptr<SceneObject> Copy(SceneObject& original);
  void Awaken(SceneObject& object);   // OnCreate and OnEnable of what is newly active
  void Sleep(SceneObject& object);    // OnDisable of what no longer is
  void SetActiveInTree(SceneObject& object, bool active);
  void Destroy(SceneObject& object);
  void Destroy(Component& component);
  void DestroyLater(Ref<Tracked> what, float delay);

  void RunStarts();
  void RunUpdates();
  void RunFixedUpdates();
  void RunDelayedRemovals();
  void Bury();                        // frees what was destroyed

  void AskForScene(std::string name) { wantedScene = std::move(name); }
  void ChangeScene();

  std::string activeScene, wantedScene;
  std::vector<Ref<SceneObject>> keptAcrossScenes;

 private:
  friend class Component;
  void Enlist(Component& component);

  struct Delayed {
    Ref<Tracked> what;
    double when;
  };
  std::vector<Ref<Component>> starts, updates, fixedUpdates;
  std::vector<Delayed> delayed;
  std::vector<std::unique_ptr<SceneObject>> deadObjects;
  std::vector<std::unique_ptr<Component>> deadComponents;
};
