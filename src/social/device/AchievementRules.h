// When an achievement is earned: thirty for coming to certain levels, thirty for all stars of a section. The
// id of each is the local setting "achievement-level-5", "achievement-section-1" …, and without one that very
// name.
#pragma once

#include <array>

#include "social/Achievements.h"

class AchievementRules final : public Achievements {
 public:
  static constexpr std::array beatLevelAchievements{5,   30,  45,  55,  75,  90,  105, 120, 130, 150,
                                                    165, 180, 190, 205, 225, 235, 255, 265, 285, 300,
                                                    310, 325, 345, 355, 370, 390, 405, 415, 435, 445};
  static constexpr int Sections = 30;

  // Empty where there is no achievement.
  static std::string GetAchievementByBeatenLevel(int level);
  static std::string GetAchievementByCompletedSection(int section);

  void CheckBeatLevelAchievements();
  void CheckFullSections();
  void SectionHasAllStars(int sectionNum) override;

  void OnCreate() override { Instance.Claim(*this); }
  void OnEnable() override;
  void OnDisable() override { Scenes::OnLoaded().RemoveOwner(*this); }
};
