// Offers a video for twice today's prize, or for both of its prizes. It lies in the calendar's popup, listens
// while hidden, and answers each opening exactly once.
#pragma once

#include "economy/VideoOfferWindow.h"
#include "framework/MessageHub.h"

class Image;
struct OpenDoubleRewardPopupMessage;

class DoubleUpRewardPopup final : public VideoOfferWindow {
 public:
  DoubleUpRewardPopup();

  void OnEnable() override;
  void OnDisable() override;
  void Bind(Fields& f) override;

 private:
  void Open(const OpenDoubleRewardPopupMessage& message);
  void OnNoVideo() override { ShowButton(false); }
  void OnAnswer(bool watched) override;

  Ref<SceneObject> DoublePrizeContainer, AddPrizeContainer;
  Ref<Image> doublePrizeImage, addPrizeOneImage, addPrizeTwoImage;
  LazySLV<IMessageHub> hub{"Game"};
};
