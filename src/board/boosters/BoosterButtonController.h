// Decides what a tap on a booster's button below the board does: use one, buy one, or lead to a store. Each
// GameBoosterButton has its own.
#pragma once

#include <memory>

#include "board/IGameBoosters.h"
#include "data/Shown.h"
#include "engine/Callback.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"

struct PressBoosterButtonMessage;

class IBoosterButtonController {
 public:
  virtual ~IBoosterButtonController() = default;
  virtual void Init(BoosterType type, Callback<> animateBooster) = 0;
  virtual void BoosterButtonPressed() = 0;
  virtual bool FollowOffer() = 0;  // true: `Offer` has changed
  virtual const BoosterOffer& Offer() const = 0;
  virtual void SubscribeMessages() = 0;
  virtual void UnsubscribeMessages() = 0;
};

class BoosterButtonController final : public IBoosterButtonController, public Tracked {
 public:
  explicit BoosterButtonController(std::shared_ptr<IGameBoosters> gameBoosters);

  void Init(BoosterType type, Callback<> animateBooster) override;
  void BoosterButtonPressed() override;
  bool FollowOffer() override { return _offer.Follow(_gameBoosters->Offer(_type)); }
  const BoosterOffer& Offer() const override { return *_offer; }
  void SubscribeMessages() override;
  void UnsubscribeMessages() override;

 private:
  bool CanUseBooster() const;
  void OpenStore();
  void OnButtonPressed(const PressBoosterButtonMessage& message);

  BoosterType _type = BoosterType::NONE;
  Callback<> _animateBooster;
  Shown<BoosterOffer> _offer;
  std::shared_ptr<IGameBoosters> _gameBoosters;
  LazySLV<IMessageHub> _inGameMessageBus{"Game"};
};
