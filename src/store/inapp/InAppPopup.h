// One message of the operators: its picture, a button that does what it offers, and the cross. Both buttons
// go to the command that opened it.
#pragma once

#include "shell/UIPopupWindow.h"
#include "store/inapp/InAppMessage.h"

class FxLanguage;
class FxPopInOut;
class IInAppMessageCommand;
class Image;

struct InAppOpening {
  std::shared_ptr<const InAppMessageInformation> information;
  std::shared_ptr<IInAppMessageCommand> command;
  Callback<> extraFlowStep{};  // when it closes, by whichever button
};

// The label of the button: a word, a price in money, or one in coins.
class InAppButton final : public Component {
 public:
  void Setup(const InAppMessage& message, const std::string& iapCost);
  void Bind(Fields& f) override;

 private:
  Ref<FxLanguage> _defaultTextFxLanguage, _softCurrencyFxLanguage;
  Ref<SceneObject> _softCurrencyTextObjs;
};

class InAppPopup final : public UIPopupWindow {
 public:
  void Open(float delay, const PopupArgs& args) override;
  void Ok();
  void CloseX() override;
  void Bind(Fields& f) override;

 private:
  void SetTexture(const SpriteRef& picture);
  void ClosePopup();
  InAppOpening TakeLeave();

  Ref<Image> _contentImage;
  Vec2 largestPicture{6.6f, 8};
  bool _maintainAspect = true;
  Ref<InAppButton> _inAppButton;
  Ref<FxPopInOut> _inAppCurrencyBalance;
  InAppOpening opening;
};
