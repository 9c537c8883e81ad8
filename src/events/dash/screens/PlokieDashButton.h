// The race's button on the map. A tap opens the list of starters, or, for who has joined, the track.
#pragma once

#include "events/UIPlokieDashButton.h"
#include "framework/ServiceLocator.h"

class DashEventManager;
class FxLanguage;
class FxPopInOut;
class FxPump;

class PlokieDashButton final : public UIPlokieDashButton {
 public:
  void Open();

  bool IsOpen() const override { return isOpen; }
  void SetOpen(bool state) override;
  void PopOut(float delay) override;
  void SetRank(int rank) override;  // below 1: none
  void SetTimer(std::string_view text) override;
  void SetTimerTag(std::string_view key) override;

  void OnCreate() override;
  void Bind(Fields& f) override;

 private:
  void ResetButton();
  void OpenTrack(const std::string& name);

  Ref<FxPopInOut> m_popInOut;
  Ref<FxPump> pumpFx;
  Ref<SceneObject> rankOb;
  Ref<FxLanguage> m_rankingText, m_timerText;
  LazySLV<DashEventManager> _dashManager;
  int currentRankIdx = 0;
  bool isOpen = false;
};
