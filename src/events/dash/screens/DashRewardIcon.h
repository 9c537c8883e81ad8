// The chest at the end of a lane: it shows the racer's place, in that place's metal, and opens at the finish.
#pragma once

#include "engine/Component.h"

class FxLanguage;

struct DashRewardIconElement {
  Ref<SceneObject> container, rewardLid;
  Ref<FxLanguage> playerPositionText;
  void Bind(Fields& f);
};

class DashRewardIcon final : public Component {
 public:
  // For the looks that go by place: the first three have their own, all others share the fourth.
  static int ElementOf(int position) { return position >= 1 && position <= 3 ? position - 1 : 3; }

  void UpdatePlayerIcon(int position, bool open);
  void Hide();

  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  static constexpr float SwitchTime = 0.3f;  // seconds for the old chest to shrink, and for the new to grow

  std::vector<DashRewardIconElement> rewardItems;
  Ref<SceneObject> treasure;  // seen in an open chest
  int oldRewardIcon = -1, newRewardIcon = -1;
  float sinceSwitch = 2 * SwitchTime;
};
