// Shows a prize that has been granted: a picture for its kind, and its goods as cards that turn over, two
// rows of three at a time. It stands over every scene and popup. A prize that comes while another is shown
// waits for its turn.
#pragma once

#include <deque>

#include "economy/CardItem.h"
#include "economy/IRewardController.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"
#include "shell/StackableWindow.h"

class FxLanguage;
class FxPopInOut;
class Image;

enum class PopUpBackGroundColor { Gold, Silver, Bronze, Consolation, Default };

// The pictures of one kind of prize, of which one is shown.
struct EventRewardsType {
  PrizeType PopUpType = PrizeType::PlokDailyCalendarReward;
  Ref<SceneObject> RewardParent;
  std::vector<Ref<SceneObject>> Rewards;
  void Bind(Fields& f);
};

class UIRewardPopUp final : public StackableWindow {
 public:
  using Cards = std::vector<RewardCard>;

  void OpenCalendarReward(Cards cards);
  void OpenShopReward(Cards cards);
  void OpenPlokDashReward(const DashRewardPrizeDataWrapper& placing, Cards cards);
  void OpenChaseReward(Cards cards, ChasePrizeType type);  // when the popup queue comes to it
  void OpenScoreReward(Cards cards, Callback<> onClaimDone);

  void ClaimRewards();
  void CloseX() override { OnButton(); }

  void OnCreate() override;
  void Bind(Fields& f) override;

 private:
  struct Prize {
    PrizeType type;
    std::size_t picture;
    Cards cards;
    PopUpBackGroundColor color = PopUpBackGroundColor::Default;
    Callback<> claimed;
  };

  void Present(Prize prize);
  void OnQueueTurn();
  void ForceOpenPopUp();
  void SetPreset(const Prize& prize);
  Routine ShowPage(float delay);
  void OnButton();
  bool HasMorePages() const;

  Ref<SceneObject> cardTemplate, rowTemplate, prizeTitle, prizeParents, burst;
  Ref<FxPopInOut> claimButtonFx;
  Ref<FxLanguage> claimTx;
  std::vector<Ref<Image>> backGroundImages;
  std::vector<EventRewardsType> eventRewardsType;
  std::vector<Color> rewardColors;  // by PopUpBackGroundColor
  int rewardsOnScreen = 2;          // rows

  std::deque<Prize> prizes;   // the first is on the screen
  std::vector<Prize> medals;  // wait for the popup queue
  std::size_t firstCard = 0;  // of the page
  RoutineHandle dealing;
  LazySLV<IRewardController> _rewardController;
  LazySLV<IMessageHub> hub{"Game"};
};
