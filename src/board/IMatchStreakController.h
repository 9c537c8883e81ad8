// The match streak: matches move after move fill a bar, and a full bar brings a bonus. The panels of each
// attempt at a level hold one; built in streak/MatchStreakController.h.
#pragma once

#include "engine/Ref.h"

class LoadStreakBonus;

class IMatchStreakController {
 public:
  virtual ~IMatchStreakController() = default;
  virtual void Init() = 0;  // a level begins
  virtual void HideStreakBar() = 0;
  virtual void ShowStreakBar() = 0;                      // where the level has one
  virtual int Streak() = 0;                              // cells of the bar that are filled
  virtual void SetStreak(int count) = 0;                 // an undo
  virtual Ref<::LoadStreakBonus> LoadStreakBonus() = 0;  // the bar in the scene
};
