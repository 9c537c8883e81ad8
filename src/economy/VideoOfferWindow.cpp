#include "economy/VideoOfferWindow.h"

#include "analytics/DeltaDNAManager.h"
#include "economy/IAdsManager.h"
#include "shell/Loader.h"
#include "shell/Music.h"

void VideoOfferWindow::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("playAdButton", playAdButton)("noInternetButton", noInternetButton);
  f("PlayVideoReward", &VideoOfferWindow::PlayVideoReward);
}

void VideoOfferWindow::Offer() {
  Enter(0.25f);
  StartRoutine(WaitForVideo());
}

Routine VideoOfferWindow::WaitForVideo() {
  while (IsOpen()) {
    const bool ready = _adsManager->IsCoinOfferAdReady();
    ShowButton(ready);
    if (ready) break;
    co_await Seconds(0.4f);
  }
}

void VideoOfferWindow::ShowButton(bool videoIsReady) {
  playAdButton->SetActive(videoIsReady);
  noInternetButton->SetActive(!videoIsReady);
}

void VideoOfferWindow::PlayVideoReward() {
  if (!IsOpen() || std::exchange(playing, true)) return;
  ClickSound();
  if (Loader::Instance) Loader::Instance->Show();
  if (Music::Instance) Music::Instance->Pause();
  DeltaDNAManager::EventVideoReward("customADRequest", placement);
  if (_adsManager->ShowCoinOfferAd({*this, &VideoOfferWindow::OnVideoResult})) return;
  EndVideo(false);
  OnNoVideo();
}

void VideoOfferWindow::OnVideoResult(bool watched) {
  if (!playing) return;
  EndVideo(watched);
  Answer(watched);
}

void VideoOfferWindow::EndVideo(bool watched) {
  playing = false;
  if (Music::Instance) Music::Instance->StartOrStopSong();
  if (Loader::Instance) Loader::Instance->Hide();
  if (watched) DeltaDNAManager::EventVideoReward("customADServed", placement);
  DeltaDNAManager::EventVideoReward(watched ? "customADWin" : "customADFail", placement);
}

// While a video runs, its end gives the answer.
void VideoOfferWindow::CloseX() {
  if (playing || !IsOpen()) return;
  ClickCloseSound();
  Answer(false);
}

void VideoOfferWindow::Answer(bool watched) {
  if (Leave()) OnAnswer(watched);
}
