// Sells a refill of lives, or unlimited ones. One stands on the map and one in the level's scene.
#pragma once

#include "shell/StackableWindow.h"

enum class TabPath;

class TabLivesStore : public StackableWindow {
 public:
  static inline Once<TabLivesStore> Instance;

  // The path says where closing it leads; NONE keeps the one it has.
  virtual void Open(float delay, TabPath tabPath) = 0;
};
