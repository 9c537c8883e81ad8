#include "economy/calendar/CalendarMissedDaysPanel.h"

#include "economy/calendar/CalendarDayUI.h"
#include "engine/Animator.h"
#include "engine/Text.h"
#include "messages/Calendar.h"
#include "shell/StackableWindow.h"

static const Register<CalendarMissedDaysPanel> type;

void CalendarMissedDaysPanel::Bind(Fields& f) {
  f("_slots", _slots)("_costTx", _costTx)("_purchaseButton", _purchaseButton);
  f("_missedDayAnimator", _missedDayAnimator);
  f("OnMissedDaysPurchased", &CalendarMissedDaysPanel::OnMissedDaysPurchased);
}

void CalendarMissedDaysPanel::OnEnable() {
  hub->Subscribe<CalendarPrizeSelectedMessage>(*this, &CalendarMissedDaysPanel::OnPrizeSelected);
}
void CalendarMissedDaysPanel::OnDisable() { hub->UnsubscribeAll(*this); }

void CalendarMissedDaysPanel::Init(std::span<const CalendarDay> days, int cost) {
  _costTx->text = std::to_string(cost);
  for (std::size_t i = 0; i < _slots.size(); i++) {
    _slots[i]->Owner()->SetActive(i < days.size());
    if (i >= days.size()) continue;
    _slots[i]->Init(days[i], false);
    _slots[i]->OpenForChoice();
    if (days[i].prizes.size() > 1) undecided.insert(days[i].day);
  }
  _purchaseButton->SetActive(undecided.empty());
}

void CalendarMissedDaysPanel::OnPrizeSelected(const CalendarPrizeSelectedMessage& message) {
  undecided.erase(message.date);
  _purchaseButton->SetActive(undecided.empty());
}

void CalendarMissedDaysPanel::OnMissedDaysPurchased() {
  StackableWindow::ClickSound();
  hub->SendMessage(CalendarMissedDayPurchasedMessage(*this));
}

void CalendarMissedDaysPanel::ShowPanel() { _missedDayAnimator->SetTrigger("AnimIn"); }
void CalendarMissedDaysPanel::HidePanel() { _missedDayAnimator->SetTrigger("AnimOut"); }
