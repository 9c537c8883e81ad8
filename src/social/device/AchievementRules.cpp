#include "social/device/AchievementRules.h"

#include <algorithm>

#include "data/DataManager.h"
#include "data/state/ProgramState.h"
#include "data/state/ProgressState.h"
#include "engine/Prefs.h"
#include "platform/LocalSettings.h"
#include "social/device/GoogleGamesServices.h"

static const Register<AchievementRules> type;

namespace {

std::string IdOf(std::string_view kind, int number) {
  const std::string name = fmt::format("achievement-{}-{}", kind, number);
  return LocalSettings::Get(name, name);
}

void Unlock(const std::string& id) {
  if (!id.empty() && Prefs::GetInt(id) == 0 && GoogleGamesServices::Instance)
    GoogleGamesServices::Instance->UnlockAchievement(id);
}

}  // namespace

std::string AchievementRules::GetAchievementByBeatenLevel(int level) {
  return std::ranges::binary_search(beatLevelAchievements, level) ? IdOf("level", level) : "";
}

std::string AchievementRules::GetAchievementByCompletedSection(int section) {
  return section >= 1 && section <= Sections ? IdOf("section", section) : "";
}

void AchievementRules::OnEnable() {
  Scenes::OnLoaded().Add(*this, [this](const std::string& scene) {
    if (scene != SceneName::Map) return;
    CheckBeatLevelAchievements();
    CheckFullSections();
  });
}

void AchievementRules::CheckBeatLevelAchievements() {
  Unlock(GetAchievementByBeatenLevel(progressState.worldLevelId));
}

// The map tells of a section when it shows its last star, unless the game ends before.
void AchievementRules::CheckFullSections() {
  for (auto& section : DataManager::Instance()->sectionList)
    if (section->HasAllStars()) SectionHasAllStars(section->num);
}

void AchievementRules::SectionHasAllStars(int sectionNum) {
  Unlock(GetAchievementByCompletedSection(sectionNum));
}
