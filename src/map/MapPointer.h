// The player's marker: stands over the next level to win. After a won level it hops there; after a bonus
// level the door and the sky of the finished land open first.
#pragma once

#include <memory>

#include "engine/Scene.h"
#include "framework/ServiceLocator.h"

class IQueueManager;
struct Level;

class MapPointer final : public Component {
 public:
  // Stays at `levelA`, or goes from there to `levelB`.
  void Init(std::shared_ptr<Level> levelA, std::shared_ptr<Level> levelB);
  void OpenSkyLastSection();  // behind the last land nothing waits but a note

  void OnCreate() override { Owner()->scale = {0, 0}; }

 private:
  Routine Travel();
  Routine OpenSky(int showSections);
  Routine OpenLastSky();
  void Arrive();
  Vec2 Over(const Level& level) const;

  std::shared_ptr<Level> levelA, levelB;
  LazySLV<IQueueManager> queue;
};
