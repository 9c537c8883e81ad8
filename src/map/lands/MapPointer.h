// The player's marker: stands over the next level to win. After a won level it hops there; after a bonus
// level the door and the sky of the finished land open first. When it has arrived it hands the map to the
// player.
#pragma once

#include <memory>

#include "framework/ServiceLocator.h"
#include "fx/Effect.h"

class IQueueManager;
struct Level;
struct UserProfile;

class MapPointer final : public Effect {
 public:
  static constexpr float OverLevel = 0.8f;  // where it stands, over its box, in units of the map's container

  // Stays at `levelA`, or goes from there to `levelB`.
  void Init(const std::shared_ptr<UserProfile>& profile, std::shared_ptr<Level> levelA,
            std::shared_ptr<Level> levelB);
  void OpenSkyLastSection();  // behind the last land nothing waits but a note
  Routine ShowPointer(bool andAdvance);
  void ShowPointerEnding();

  void OnCreate() override;
  void Bind(Fields& f) override;

 private:
  Routine CheckOpenSky();
  Routine OpenSky();
  Routine OpenLastSky();
  Routine Land(bool grow);
  Routine Hop();
  Vec2 Over(const Level& level, float height) const;

  Ref<Image> faceIm;
  std::shared_ptr<Level> levelA, levelB;
  LazySLV<IQueueManager> queue;
};
