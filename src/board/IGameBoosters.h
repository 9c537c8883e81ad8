// Spending a booster during a level, and the two flights that carry one to the next bricks. For the buttons
// below the board, the streak and the out-of-moves popups; built in boosters/GameBoosters.h.
#pragma once

#include <optional>

#include "data/BoardTypes.h"
#include "engine/Callback.h"
#include "engine/Ref.h"

class SceneObject;

// What the player has of a booster, and what one costs. A button shows it, and hands it back with the tap.
struct BoosterOffer {
  int stock = 0;             // below 0: locked
  std::optional<int> price;  // in coins. None: it is sold in packs only, in the booster store
  bool operator==(const BoosterOffer&) const = default;
};

class IGameBoosters {
 public:
  virtual ~IGameBoosters() = default;
  virtual BoosterOffer Offer(BoosterType type) = 0;
  // Takes one from the stock, or buys one as `shown`; plays `animateBooster`, which brings it to the board, and
  // starts an undo. Refuses, with its sound, when no next brick could take the booster or there is none and it
  // can't be bought.
  virtual void UseBooster(BoosterType type, const Callback<>& animateBooster, const BoosterOffer& shown) = 0;
  virtual void UseFreeBooster(BoosterType type, const Callback<>& animateBooster) = 0;
};

class IBoosterAnimations {
 public:
  virtual ~IBoosterAnimations() = default;
  // The wild brick jumps from there to the front of the line, one move richer.
  virtual void PlayWildBrick(Ref<SceneObject> from, bool isBoosterButton) = 0;
  // A comet brings the booster to the first plain next brick.
  virtual void PlayBoosterComet(Ref<SceneObject> from, BoosterType type) = 0;
};
