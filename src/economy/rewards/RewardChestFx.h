// How the chest and the gift boxes of the chest screen move. Each rests until `Init`, and again after
// `Reset`.
#pragma once

#include "fx/IdleHops.h"

// Hops until it is opened.
class FxRewardChestClosedBounce final : public FxBounceMapMonumentChest {
 public:
  FxRewardChestClosedBounce();
};

// One jump, and two hops to come to rest.
class FxRewardChestOpenBounce : public Effect {
 public:
  virtual void Init();
  virtual void Reset();

  void OnCreate() override;
  void OnUpdate() override;
  void OnDisable() override;

 protected:
  Vec2 position;  // at rest
  float tilt = 1;

 private:
  void Place(float height, Vec2 stretch, float degrees);

  float h = 1, angle = 0, lerp = 0;
  bool bouncing = false;
};

// The same without a tilt, and the lid is off.
class FxRewardDailyOpenBounce final : public FxRewardChestOpenBounce {
 public:
  FxRewardDailyOpenBounce() { tilt = 0; }
  void Init() override;
  void Reset() override;  // where it stands now is its place
  void OnDisable() override {}
  void Bind(Fields& f) override { f("topOb", topOb); }

  bool isOpen = false;

 private:
  Ref<SceneObject> topOb;
};

// Rays that flare up, widen and fade.
class FxRewardChestOpenRays final : public Effect {
 public:
  void Init();
  void Reset();

  void OnCreate() override;
  void OnUpdate() override;
  void Bind(Fields& f) override { f("delay", delay)("speed", speed); }

 private:
  float delay = 0, speed = 10, lerp = 0;
  std::size_t step = 0;
};
