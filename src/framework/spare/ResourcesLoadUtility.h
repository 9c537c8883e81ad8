// Built-in resources by path, now or as a promise that settles on the main thread:
//   auto text = ResourcesLoadUtility::LoadFromResources<TextAsset>("Config/Rewards");    // none when missing
//   ResourcesLoadUtility::LoadFromResources<TextAsset>("Config/Rewards", *_synchronizer)->Then(…)
// T: TextAsset, Sprite, SoundClip, SceneObject (a template) or a DataAsset of the game.
#pragma once

#include "engine/Resources.h"
#include "framework/ThreadSynchronizer.h"

class ResourcesLoadUtility {
 public:
  template <class T>
  static auto LoadFromResources(std::string_view path) {
    if constexpr (std::derived_from<T, DataAsset>)
      return LoadData<T>(path);
    else if constexpr (std::same_as<T, SceneObject>)
      return LoadTemplate(path);
    else
      return T::Load(path);
  }
  template <class T>
  static auto LoadImmediatelyFromResources(std::string_view path) {
    return LoadFromResources<T>(path);
  }

  // Any thread. Fails with "Asset empty " and the path.
  template <class T>
  static auto LoadFromResources(std::string path, IThreadSynchronizer& threadSynchronizer) {
    using Asset = decltype(LoadFromResources<T>(path));
    auto promise = NewPromise<Asset>();
    threadSynchronizer.ExecuteOnThread(Always, [promise, path] {
      if (Asset asset = LoadFromResources<T>(path))
        promise->Resolve(std::move(asset));
      else
        promise->Fail(Exception("Asset empty " + path));
    });
    return promise;
  }
  // Here too the asset is whole before the promise settles.
  template <class T>
  static auto LoadAsyncFromResources(std::string path, IThreadSynchronizer& threadSynchronizer) {
    return LoadFromResources<T>(std::move(path), threadSynchronizer);
  }
};
