// The engine's inside view of all living objects: who wakes, starts and updates when. Game code uses Scene.h.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/Callback.h"
#include "engine/Component.h"
#include "engine/objects/Copier.h"

class World {
 public:
  std::vector<std::unique_ptr<SceneObject>> roots;

  Ref<SceneObject> Adopt(std::unique_ptr<SceneObject> object, SceneObject* parent);
  std::unique_ptr<SceneObject> Copy(const SceneObject& original) { return copier.Copy(original); }
  void Awaken(SceneObject& object);  // OnCreate and OnEnable of what is newly active
  void Awaken(Component& component);
  void Sleep(SceneObject& object);  // OnDisable of what no longer is
  void SetActiveInTree(SceneObject& object, bool active);
  void Destroy(SceneObject& object);
  void Destroy(Component& component);
  void DestroyLater(Ref<Tracked> what, float delay);

  void Clear();  // destroys everything, as at the end of the program

  void RunStarts();
  void RunUpdates();
  void RunFixedUpdates();
  void RunDelayedRemovals();
  void Bury();  // frees what was destroyed

  void AskForScene(std::string name) { wantedScene = std::move(name); }
  void ChangeScene();

  std::string activeScene, wantedScene;
  std::vector<Ref<SceneObject>> keptAcrossScenes;
  Event<const std::string&> onSceneLoaded;

 private:
  void Create(Component& component);
  void Enable(Component& component);
  void Enlist(Component& component);
  void DestroyRoots(bool kept);

  // Components that take a turn each frame, in the order of their starts.
  struct Turns {
    std::vector<Ref<Component>> list, fresh;
    void Add(Component& component);
    template <class Call>
    void Run(Call&& call);  // false from `call`: it leaves the list
  };
  struct Delayed {
    Ref<Tracked> what;
    double when;
  };
  Copier copier;
  std::vector<Ref<Component>> starts, waking;
  Turns updates, fixedUpdates;
  std::uint32_t lastTurn = 0;
  std::vector<Delayed> delayed;
  std::vector<std::unique_ptr<SceneObject>> deadObjects;
  std::vector<std::unique_ptr<Component>> deadComponents;
};
