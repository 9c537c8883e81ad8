// Decides what a tap on a booster's button below the board does: use one, buy one, or lead to a store. Each
// GameBoosterButton has its own.
#pragma once

#include <memory>
#include <optional>

#include "data/BoardTypes.h"
#include "data/Shown.h"
#include "engine/Callback.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"

class IGameBoosters;
struct PressBoosterButtonMessage;

class IBoosterButtonController {
 public:
  virtual ~IBoosterButtonController() = default;
  virtual void Init(BoosterType type, Callback<> animateBooster) = 0;
  virtual int GetBoosterAmountOfType() = 0;  // below 0: locked
  virtual void BoosterButtonPressed() = 0;
  virtual bool FollowPrice() = 0;          // true: `Price` has changed
  virtual std::optional<int> Price() = 0;  // of one, as a tap pays it. None: it is sold in packs only
  virtual void SubscribeMessages() = 0;
  virtual void UnsubscribeMessages() = 0;
};

class BoosterButtonController final : public IBoosterButtonController, public Tracked {
 public:
  explicit BoosterButtonController(std::shared_ptr<IGameBoosters> gameBoosters);

  void Init(BoosterType type, Callback<> animateBooster) override;
  int GetBoosterAmountOfType() override;
  void BoosterButtonPressed() override;
  bool FollowPrice() override;
  std::optional<int> Price() override { return *_price; }
  void SubscribeMessages() override;
  void UnsubscribeMessages() override;

 private:
  bool CanUseBooster() const;
  void OpenStore();
  void OnButtonPressed(const PressBoosterButtonMessage& message);

  BoosterType _type = BoosterType::NONE;
  Callback<> _animateBooster;
  Shown<std::optional<int>> _price;
  std::shared_ptr<IGameBoosters> _gameBoosters;
  LazySLV<IMessageHub> _inGameMessageBus{"Game"};
};
