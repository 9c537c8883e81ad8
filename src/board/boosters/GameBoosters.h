// What happens when a booster is spent during a level: a stored one, one bought singly for coins, or a free
// one. And the two flights that carry a booster to the next bricks.
#pragma once

#include <memory>

#include "board/IGameBoosters.h"

class IWildBrickConfig;
enum class BuyType;

class GameBoosters final : public IGameBoosters {
 public:
  explicit GameBoosters(std::shared_ptr<IWildBrickConfig> wildBrickCost)
      : _wildBrickCost(std::move(wildBrickCost)) {}

  BoosterOffer Offer(BoosterType type) override;
  void UseBooster(BoosterType type, const Callback<>& animateBooster, const BoosterOffer& shown) override;
  void UseFreeBooster(BoosterType type, const Callback<>& animateBooster) override;
  int GetSingleBoosterCost(BoosterType type);
  static BuyType GetBuyType(BoosterType type);  // how a purchase is reported

 private:
  static bool HasPlace(BoosterType type);
  static void Use(BoosterType type, const Callback<>& animateBooster);
  static bool PayFor(BoosterType type, const BoosterOffer& shown);
  std::shared_ptr<IWildBrickConfig> _wildBrickCost;
};

class BoosterAnimations final : public IBoosterAnimations {
 public:
  void PlayWildBrick(Ref<SceneObject> from, bool isBoosterButton) override;
  void PlayBoosterComet(Ref<SceneObject> from, BoosterType type) override;
};
