// The end of a race as a window of its own: the place with its trophy, and the goods as cards. The payout
// shows its prizes in the game's common reward popup instead; this one waits for whoever calls Init.
#pragma once

#include "economy/IRewardController.h"
#include "shell/UIPopupWindow.h"

class CardItem;
class FxLanguage;

using DashRewardPopUpArgs = DashRewardPrizeDataWrapper;

class DashRewardPopUp final : public UIPopupWindow {
 public:
  // Nothing while it is open. The callback hears when there were goods to show.
  void Init(const DashRewardPopUpArgs& args, Callback<const DashRewardPopUpArgs&> callback);
  void Close() override;

  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  std::vector<Ref<SceneObject>> rewardImages;  // by prize
  std::vector<Color> prizeColors;
  Ref<FxLanguage> placeTx;
  Ref<SceneObject> cardTemplate, cardParent;
};
