// A card that flies out of a chest face down, turns over and lands in its place
// (content/Rewards/FlyingCard.xml).
#pragma once

#include "economy/CardItem.h"

class TabRewardFlyingCard final : public Component {
 public:
  void Open(RewardCard card, float dir);  // dir: its place in the row, 0 in the middle
  void Remove();
  void Bind(Fields& f) override;

 private:
  Routine Fly(float dir);

  Ref<SceneObject> front, back;
  Ref<CardItem> cardItem;
  RoutineHandle flight;
};
