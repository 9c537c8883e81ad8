// Offers a video for twice today's prize, or for both of its prizes. It lies in the calendar's popup, listens while
// hidden, and answers each opening exactly once.
#pragma once

#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"
#include "shell/StackableWindow.h"

class IAdsManager;
class Image;
struct OpenDoubleRewardPopupMessage;

class DoubleUpRewardPopup final : public StackableWindow {
 public:
  void PlayVideoReward();
  void CloseX() override;

  void OnEnable() override;
  void OnDisable() override;
  void Bind(Fields& f) override;

 private:
  void Open(const OpenDoubleRewardPopupMessage& message);
  Routine WaitForVideo();
  void OnVideoResult(bool watched);
  void EndWaiting();
  void Answer(bool watched);

  Ref<SceneObject> playAdButton, noInternetButton, DoublePrizeContainer, AddPrizeContainer;
  Ref<Image> doublePrizeImage, addPrizeOneImage, addPrizeTwoImage;
  bool playing = false;
  LazySLV<IAdsManager> _adManager;
  LazySLV<IMessageHub> hub{"Game"};
};
