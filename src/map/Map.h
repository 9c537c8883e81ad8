// The level map. For now only what the other scenes and the popup queue ask of it: the map of lands replaces this class.
#pragma once

#include <memory>

#include "engine/Scene.h"

struct Level;

class Map final : public Component {
 public:
  static inline Once<Map> Instance;

  bool dragActive = false;         // it takes drags; before, no window opens over it
  bool stillHasASkyDoor = false;   // one waits to be opened

  void SelectLevel(const std::shared_ptr<Level>& level, float delay, bool forceOpen);
  void OnQueryExit();  // the back key, with no window open
  void FlyingCoins(Vec2 position, float delay, bool fromMonumentChest = false);

  void OnCreate() override { Instance.Claim(*this); }
  void OnStart() override;
};
