// Fetches the player's bonuses, collects them and grants their goods. A bonus is noted on the disk, under its
// player, before the server is asked for it, and struck off in the save that grants it: so an answer that is
// lost, or a kill, costs nothing and pays nothing twice.
#pragma once

#include <set>

#include "economy/IBonusManager.h"
#include "economy/bonuses/BonusApiService.h"
#include "framework/ServiceLocator.h"

class IInternetConnectivity;
class ILoginService;
class IRewardItems;
class IUserProgressDataHolder;

class BonusManager final : public IBonusManager, public Tracked {
 public:
  void GetAndCollectBonuses(const std::string& userId, int priority) override;
  void CollectBonuses(const std::vector<Bonus>& bonuses) override;
  std::vector<Bonus> StarTournamentBonuses() const override;
  void CollectStarTournamentBonus(Callback<bool> onFinished) override;

 private:
  IPromise<> Fetch(std::string user);
  IPromise<> Collect(std::string user, Bonus bonus);
  void CollectAlone(const Bonus& bonus, Callback<bool> onFinished);
  void ProcessBonus(const std::string& user, const Bonus& bonus);

  LazySLV<IBonusApiService> _bonusAPIService;
  LazySLV<IRewardItems> _rewardItems;
  LazySLV<ILoginService> _loginService;
  LazySLV<IInternetConnectivity> _internetConnectivity;
  LazySLV<IUserProgressDataHolder> _progress;
  std::vector<Bonus> _starTournamentBonuses;
  std::set<std::int64_t> failedPrizes;  // of those, claimed in vain
  std::string fetchedFor;               // whose they are
  std::set<std::int64_t> granted;  // in this run: a list that was under way meanwhile may still name them
  bool _isGettingBonuses = false;
};
