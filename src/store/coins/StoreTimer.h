// Counts down a sale or an offer, and shows some objects while it runs and others while it doesn't. Once set
// up it goes by real time: a change of the device's clock doesn't reach it.
#pragma once

#include "engine/Scene.h"
#include "framework/ServiceLocator.h"
#include "store/ProductStore.h"

class FxLanguage;
class ILoginService;
class IStoreCatalogue;

// For a time that it is given.
class StoreTimer : public Component {
 public:
  struct RelativeTimerInfo {
    std::int64_t TotalSecond = 0;       // left when it was worked out; 0: it doesn't run
    double StartTime = 0, EndTime = 0;  // real time
  };
  // Sales are named in UTC, the game's own offers by the local clock.
  static RelativeTimerInfo GetRelativeTimer(const SaleInformation& window, bool useUtc);
  static SaleInformation StoreOfferWindow();

  void SetTimer(const SaleInformation& window) { relativeTimerInfo = GetRelativeTimer(window, false); }
  std::string TimeLeft() const;  // 30:05:09

  Event<bool> OnValidOffer;
  bool IsValidOffer = false;  // when it was last set up

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override { running.Stop(); }
  void Bind(Fields& f) override;

 protected:
  virtual RelativeTimerInfo GetTimer() const { return relativeTimerInfo; }

  LazySLV<IStoreCatalogue> _coinStorePurchaser;

 private:
  void OnLogin(ILoginService& service);
  Routine Run();
  void Setuptimer();
  bool UpdateTimer();  // false: the time is up
  void SetVisibility(bool runs);

  std::vector<Ref<SceneObject>> _elementToActivate, _elementToActivateWhenTheTimerExpire;
  Ref<FxLanguage> _timerTx;
  RelativeTimerInfo relativeTimerInfo;
  RoutineHandle running;
  LazySLV<ILoginService> _loginService;
};

// For the sale of the server's pages.
class SalesTimer : public StoreTimer {
 protected:
  RelativeTimerInfo GetTimer() const override;
};

// For the sale or the starter pack, whichever ends first.
class EarlyExpiringSalesOrOfferTimer final : public SalesTimer {
 protected:
  RelativeTimerInfo GetTimer() const override;
};
