// The counters over the map: lives, with the time until the next one, and coins.
#pragma once

#include "engine/Scene.h"
#include "fx/CoinFlights.h"

class FxBounce;
class FxLanguage;

class MapGUILivesButton final : public Component {
 public:
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  Ref<FxLanguage> valueTx, timeTx;
  Ref<SceneObject> infiniteOb;  // the sign of unlimited lives
  int shown = -1;
  std::int64_t shownTime = -1;
};

// Coins that still fly are counted when they arrive.
class MapGUICoinsButton final : public Component, public ICoinCounter {
 public:
  Vec2 CoinPlace() const override { return coinT->WorldPosition(); }
  void IncVirtual(int coins) override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  Ref<SceneObject> coinT;
  Ref<FxLanguage> valueTx;
  Ref<FxBounce> bounce;
  int shown = -1;
};
