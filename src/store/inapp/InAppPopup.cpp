#include "store/inapp/InAppPopup.h"

#include "framework/HybridDebug.h"
#include "fx/FxLanguage.h"
#include "fx/WindowFx.h"
#include "store/IInAppMessageCommand.h"

static const Register<InAppPopup> type;
static const Register<InAppButton> buttonType;

static const char* WordFor(InAppMessageActionTypes action) {
  using enum InAppMessageActionTypes;
  if (action == ShopCoin || action == ShopBooster) return "IN_APP_SHOP";
  if (action == Url) return "IN_APP_OPEN";
  return action == Bonus ? "IN_APP_CLAIM" : "IN_APP_OK";
}

void InAppButton::Bind(Fields& f) {
  f("_defaultTextFxLanguage", _defaultTextFxLanguage)("_softCurrencyFxLanguage", _softCurrencyFxLanguage);
  f("_softCurrencyTextObjs", _softCurrencyTextObjs);
}

void InAppButton::Setup(const InAppMessage& message, const std::string& iapCost) {
  HybridDebug::AddHistory("In app button text, setup");
  const InAppConfiguration& configuration = message.data.configuration;
  _softCurrencyTextObjs->SetActive(message.IsForCoins());
  _defaultTextFxLanguage->Owner()->SetActive(!message.IsForCoins());
  _softCurrencyFxLanguage->SetText(configuration.coinCost);
  _defaultTextFxLanguage->SetText(
      message.IsForMoney() ? iapCost : FxLanguage::GetString(WordFor(configuration.GetActionType())));
}

void InAppPopup::Bind(Fields& f) {
  UIPopupWindow::Bind(f);
  f("_contentImage", _contentImage)("largestPicture", largestPicture)("_maintainAspect", _maintainAspect);
  f("_inAppButton", _inAppButton)("_inAppCurrencyBalance", _inAppCurrencyBalance)("Ok", &InAppPopup::Ok);
}

void InAppPopup::Open(float delay, const PopupArgs& args) {
  opening = args.Or<InAppOpening>();
  UIPopupWindow::Open(delay, args);
  if (!opening.information) return;
  const InAppMessage& message = opening.information->Message;
  const auto& textures = opening.information->Textures;
  SetTexture(textures.empty() ? nullptr : textures.front().texture);
  const std::string price = message.Product().value_or(ProductStore()).costSt;
  _inAppButton->Setup(message, price);
  if (message.IsForCoins()) _inAppCurrencyBalance->Open(delay + 0.2f);
  if (message.IsForMoney() && price.empty()) ClosePopup();
}

// Without one, the empty frame of a window stands in.
void InAppPopup::SetTexture(const SpriteRef& picture) {
  HybridDebug::AddHistory("In app popup, set texture");
  _contentImage->overrideSprite = picture;
  _contentImage->mode = picture ? ImageMode::SIMPLE : ImageMode::SLICED;
  Vec2 size = largestPicture;
  if (picture && _maintainAspect)
    size = picture->size * std::min(size.x / picture->size.x, size.y / picture->size.y);
  _contentImage->Owner()->size = size;
}

void InAppPopup::Ok() {
  if (!IsOpen()) return;
  HybridDebug::AddHistory("In app popup, handle ok button pressed");
  ClickSound();
  // It leaves first: the command may open another message in this very window.
  const InAppOpening answered = TakeLeave();
  if (answered.command) answered.command->HandleOkButtonPressed(answered.information->Message.id);
  answered.extraFlowStep();
}

void InAppPopup::CloseX() {
  if (!IsOpen()) return;
  HybridDebug::AddHistory("In app popup, handle close button pressed");
  ClickCloseSound();
  if (opening.command) opening.command->HandleCloseButtonPressed(opening.information->Message.id);
  ClosePopup();
}

void InAppPopup::ClosePopup() { TakeLeave().extraFlowStep(); }

InAppOpening InAppPopup::TakeLeave() {
  HybridDebug::AddHistory("In app popup, close popup");
  _inAppCurrencyBalance->Close();
  Close();
  return std::exchange(opening, {});
}
