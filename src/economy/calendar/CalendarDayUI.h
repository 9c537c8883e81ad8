// One day of the calendar (content/Calendar/Day.xml) with its one or two prizes, in the list or among the
// missed days. The looks of the three types of days stand in content/DailyCalendarConfiguration.xml.
#pragma once

#include "data/records/DailyCalendarJson.h"
#include "engine/Component.h"
#include "engine/Resources.h"
#include "framework/AssetSelectors.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"

class Animator;
class Button;
class FxLanguage;
class Image;
class Text;
struct CalendarPrizeSelectedMessage;

struct DailyCalendarConfiguration final : DataAsset {
  DayTypeInfoKeyValueElementGroup PrizeAssets;  // by DayRewardType
  void Bind(Fields& f) override { f("PrizeAssets", PrizeAssets); }
};

// One prize, and the button that picks it.
class CalendarPrizeUI final : public Component {
 public:
  // A mystery box shows its goods only once it is claimed.
  void Init(const CalendarDay& day, int position, bool claimed, const DayTypeInfo& look);
  void EnableButton();
  void OnSetSelected(bool selected);
  void Bind(Fields& f) override;

 private:
  void OnSelectPressed();

  Ref<Image> _prizeImage, _glowImage, _prizeBackground;
  Ref<Text> _amountTx;
  Ref<Button> _button;
  Ref<SceneObject> _offer, _chosen;  // under a prize that can be picked; on the one that is
  Ref<FxLanguage> _buttonTx;
  Ref<Animator> _prizeAnimator;
  int _prizeIndex = 0, date = 0;
  LazySLV<IMessageHub> hub{"Game"};
};

class CalendarDayUI final : public Component {
 public:
  void Init(const CalendarDay& day, bool claimed);  // a claimed day shows only what was taken
  void SetCurrentDay();
  void OpenForChoice();  // lights it up; of two prizes one can be picked
  void OnClaimed();      // the tick is stamped on
  void ShowPanel();
  void HidePanel();

  void OnEnable() override;
  void OnDisable() override;
  void Bind(Fields& f) override;

 private:
  void OnPrizeSelected(const CalendarPrizeSelectedMessage& message);

  Ref<CalendarPrizeUI> _prizeOne, _prizeTwo;
  Ref<Text> _dateTx;
  Ref<Image> _backgroundImage;
  Ref<SceneObject> _focusObj, _tickObj, _orObj;
  std::vector<Ref<SceneObject>> _greyObjects;  // on days that are still to come
  Ref<Animator> _shineAnimator, _tickAnimator;
  int date = 0;
  LazySLV<IMessageHub> hub{"Game"};
};
