#include "economy/calendar/CalendarDayUI.h"

#include "economy/calendar/DailyCalendarConfig.h"
#include "engine/Animator.h"
#include "engine/Text.h"
#include "engine/Widgets.h"
#include "fx/FxLanguage.h"
#include "fx/GoodsIcons.h"
#include "fx/PlokBricksConfigurator.h"
#include "messages/Calendar.h"
#include "shell/StackableWindow.h"

static const RegisterData<DailyCalendarConfiguration> assetType;
static const Register<CalendarPrizeUI> prizeType;
static const Register<CalendarDayUI> dayType;

// ---- A prize

void CalendarPrizeUI::Bind(Fields& f) {
  f("_prizeImage", _prizeImage)("_glowImage", _glowImage)("_prizeBackground", _prizeBackground);
  f("_amountTx", _amountTx)("_button", _button)("_offer", _offer)("_chosen", _chosen)("_buttonTx", _buttonTx);
  f("_prizeAnimator", _prizeAnimator)("OnSelectPressed", &CalendarPrizeUI::OnSelectPressed);
}

void CalendarPrizeUI::Init(const CalendarDay& day, int position, bool claimed, const DayTypeInfo& look) {
  const CalendarPrizes& prize = day.prizes.at(std::size_t(position));
  _prizeIndex = position;
  date = day.day;
  _prizeImage->sprite =
      !claimed && DayRewardType::Is(prize, DayRewardType::MysteryBox)
          ? ServiceLocator::Resolve<PlokBricksConfigurator>()->sprMysteryBox
          : ServiceLocator::Resolve<IGetSpriteBySkuId>()->GetRewardSprite(prize.skuId, true);
  _glowImage->sprite = look.Glow;
  _glowImage->color = look.GlowTint;
  _prizeBackground->color = look.PrizeBackGround;
  _amountTx->text = fmt::format("X{}", prize.SkuData->amount);
  _amountTx->Owner()->SetActive(prize.SkuData->amount > 1);
  _button->interactable = false;
  _offer->SetActive(false);
  _chosen->SetActive(false);
  _prizeAnimator->SetTrigger("Rest");
}

void CalendarPrizeUI::EnableButton() {
  _button->interactable = true;
  _offer->SetActive(true);
}

void CalendarPrizeUI::OnSelectPressed() {
  StackableWindow::ClickSound();
  hub->SendMessage(CalendarPrizeSelectedMessage(*this, _prizeIndex, date));
}

void CalendarPrizeUI::OnSetSelected(bool selected) {
  _prizeAnimator->SetTrigger(selected ? "PlaySelect" : "PlaySwitch");
  _chosen->SetActive(selected);
  _offer->SetActive(!selected);
  if (!selected) _buttonTx->SetTagText("SWITCH");
}

// ---- A day

void CalendarDayUI::Bind(Fields& f) {
  f("_prizeOne", _prizeOne)("_prizeTwo", _prizeTwo)("_dateTx", _dateTx)("_backgroundImage", _backgroundImage);
  f("_focusObj", _focusObj)("_tickObj", _tickObj)("_orObj", _orObj)("_greyObjects", _greyObjects);
  f("_shineAnimator", _shineAnimator)("_tickAnimator", _tickAnimator);
}

void CalendarDayUI::OnEnable() {
  hub->Subscribe<CalendarPrizeSelectedMessage>(*this, &CalendarDayUI::OnPrizeSelected);
}
void CalendarDayUI::OnDisable() { hub->UnsubscribeAll(*this); }

void CalendarDayUI::Init(const CalendarDay& day, bool claimed) {
  const DayTypeInfo look = LoadData<DailyCalendarConfiguration>("DailyCalendarConfiguration")
                               ->PrizeAssets.GetAsset(DayRewardType::Of(day));
  date = day.day;
  _dateTx->text = std::to_string(date);
  _backgroundImage->sprite = look.BackGround;
  _focusObj->SetActive(false);
  _tickObj->SetActive(claimed);
  for (auto& grey : _greyObjects) grey->SetActive(!claimed);

  std::vector<int> shown;
  for (std::size_t p = 0; p < day.prizes.size(); p++)
    if (!claimed || day.prizes[p].prizeClaimed) shown.push_back(int(p));
  _prizeOne->Init(day, shown.empty() ? 0 : shown[0], claimed, look);
  const bool two = shown.size() > 1;
  _prizeTwo->Owner()->SetActive(two);
  _orObj->SetActive(two && !claimed);
  if (two) _prizeTwo->Init(day, shown[1], claimed, look);
}

void CalendarDayUI::OpenForChoice() {
  for (auto& grey : _greyObjects) grey->SetActive(false);
  if (!_prizeTwo->Owner()->ActiveSelf()) return;
  _prizeOne->EnableButton();
  _prizeTwo->EnableButton();
}

void CalendarDayUI::SetCurrentDay() {
  OpenForChoice();
  _focusObj->SetActive(true);
  _shineAnimator->SetTrigger("PlayAnim");
}

void CalendarDayUI::OnPrizeSelected(const CalendarPrizeSelectedMessage& message) {
  if (message.date != date) return;
  _prizeOne->OnSetSelected(message.prizeSelected == 0);
  _prizeTwo->OnSetSelected(message.prizeSelected != 0);
}

void CalendarDayUI::OnClaimed() { _tickAnimator->SetTrigger("PlayAnim"); }
void CalendarDayUI::ShowPanel() { _shineAnimator->SetTrigger("AnimIn"); }
void CalendarDayUI::HidePanel() { _shineAnimator->SetTrigger("AnimOut"); }
