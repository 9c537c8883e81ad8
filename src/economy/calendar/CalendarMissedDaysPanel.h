// The missed days with their price. The button comes when a prize has been picked on each day that has two.
#pragma once

#include <set>
#include <span>

#include "engine/Component.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"

class Animator;
class CalendarDayUI;
class Text;
struct CalendarDay;
struct CalendarPrizeSelectedMessage;

class CalendarMissedDaysPanel final : public Component {
 public:
  void Init(std::span<const CalendarDay> days, int cost);
  void ShowPanel();
  void HidePanel();

  void OnEnable() override;
  void OnDisable() override;
  void Bind(Fields& f) override;

 private:
  void OnPrizeSelected(const CalendarPrizeSelectedMessage& message);
  void OnMissedDaysPurchased();

  std::vector<Ref<CalendarDayUI>> _slots;  // the first day first
  Ref<Text> _costTx;
  Ref<SceneObject> _purchaseButton;
  Ref<Animator> _missedDayAnimator;
  std::set<int> undecided;  // numbers of days
  LazySLV<IMessageHub> hub{"Game"};
};
