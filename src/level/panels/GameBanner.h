// A short text over the board: "go", "clear".
#pragma once

#include "engine/Scene.h"

class FxLanguage;
class FxMoveInOutTab;

class GameBanner final : public Component {
 public:
  static inline Once<GameBanner> Instance;
  void ShowTagText(std::string_view key, float timer);  // 0: until Close
  void Close();
  Ref<FxMoveInOutTab> bannerInOut;
  void OnCreate() override { Instance.Claim(*this); }
  void OnDisable() override;
  void Bind(Fields& f) override;

 private:
  Ref<FxLanguage> labelTx;
  int onDisableCounter = 0;
};
