// The older daily reward, shown while the flag configurableCalendar is off: seven days in a row, and a missed
// one begins the week anew. The day counts as collected in the same save that grants its goods, however the
// panel is left.
#pragma once

#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"
#include "shell/StackableWindow.h"

class FxBounce;
class FxLanguage;
class FxMoveInOutTabRadial;
class FxPopInOut;
class Image;
struct RewardScreenClosedMessage;

class TabDailyCalendarDay final : public Component {
 public:
  void Init(int day, bool done, bool today);
  Routine DrawTic();
  void Bind(Fields& f) override;

 private:
  Ref<FxLanguage> dayTx;
  Ref<Image> tic;
  Ref<FxBounce> bounce;
  Ref<SceneObject> todayOb;
};

class TabDailyCalendar final : public StackableWindow {
 public:
  static inline Once<TabDailyCalendar> Instance;

  void Open();  // reports back to the popup queue, at once when nothing is due
  void OpenReward();
  void Continue();  // grants the reward, unless that has been done, and closes
  void CloseX() override { Continue(); }
  void OpenButton();

  void OnCreate() override;
  void Bind(Fields& f) override;

 private:
  Routine Show();
  Routine Closing();
  void CallbackFromReward(const RewardScreenClosedMessage& message);

  Ref<FxMoveInOutTabRadial> tableInOut;
  Ref<FxPopInOut> headInOut, infoInOut, buttonInOut;
  std::vector<Ref<TabDailyCalendarDay>> days;  // the seven cells
  int today = 0, weekday = 1;                  // of this opening; the weekday from 1
  bool rewardDue = false, AllowBackButton = false;
  LazySLV<IMessageHub> hub{"Game"};
};
