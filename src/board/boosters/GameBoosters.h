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

  void UseBooster(BoosterType type, const Callback<>& animateBooster, bool isFree) override;
  bool IsSinglePurchaseItem(BoosterType type) override;
  int GetSingleBoosterCost(BoosterType type) override;
  static BuyType GetBuyType(BoosterType type);  // how a purchase is reported

 private:
  bool PayFor(BoosterType type);
  bool PurchaseOneBooster(BoosterType type);
  static constexpr int _defaultBoosterCost = 30;
  std::shared_ptr<IWildBrickConfig> _wildBrickCost;
};

class BoosterAnimations final : public IBoosterAnimations {
 public:
  void PlayWildBrick(Ref<SceneObject> from, bool isBoosterButton) override;
  void PlayBoosterComet(Ref<SceneObject> from, BoosterType type) override;
};
