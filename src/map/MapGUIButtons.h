// The counters over the map: lives, with the time until the next one, and coins.
#pragma once

#include "economy/CoinBalance.h"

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

class MapGUICoinsButton final : public CoinBalance {
 public:
  void OnEnable() override;
};
