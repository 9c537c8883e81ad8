// Lets the chase look at the player's progress, once with each visit to the map.
#include "engine/Scene.h"
#include "events/chase/ChaseEventManager.h"

namespace {

class ChaseEventSceneManager final : public Component {
 public:
  // Not before the first update: only then has the map chosen its level.
  void OnUpdate() override {
    SetEnabled(false);
    if (chase->EventStarted())
      chase->UpdateChaseEvent();
    else
      chase->CreateEvent();
  }

 private:
  LazySLV<ChaseEventManager> chase;
};
const Register<ChaseEventSceneManager> type;

}  // namespace
