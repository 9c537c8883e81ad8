// Base of the windows that offer more of a prize for a video: the calendar's, and the one after a bonus
// level. It shows its button once a video is ready, holds the game still while one runs, tells the
// statistics, and gives one answer to each opening. Whoever derives from it grants the prize.
#pragma once

#include "framework/ServiceLocator.h"
#include "shell/StackableWindow.h"

class IAdsManager;
enum class VideoAdName;

class VideoOfferWindow : public StackableWindow {
 public:
  void PlayVideoReward();
  void CloseX() override;
  void Bind(Fields& f) override;

 protected:
  explicit VideoOfferWindow(VideoAdName placement) : placement(placement) {}

  void Offer();
  void ShowButton(bool videoIsReady);
  virtual void OnAnswer(bool watched) = 0;  // the window has left
  virtual void OnNoVideo() = 0;             // none would start after all; the window is still open
  void Answer(bool watched);

 private:
  Routine WaitForVideo();
  void OnVideoResult(bool watched);
  void EndVideo(bool watched);

  VideoAdName placement;
  Ref<SceneObject> playAdButton, noInternetButton;
  bool playing = false;
  LazySLV<IAdsManager> _adsManager;
};
