#include "data/Level.h"

#include "social/Achievements.h"

Section::~Section() {
  for (auto& level : levelList)
    if (level->section == this) level->section = nullptr;
  if (levelBonus && levelBonus->section == this) levelBonus->section = nullptr;
}

void Section::AddStars(int starsToAdd) {
  stars += starsToAdd;
  if (stars == 3 * int(levelList.size()) && Achievements::Instance)
    Achievements::Instance->SectionHasAllStars(num);
}
