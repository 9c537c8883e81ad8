#include "data/DataManager.h"
#include "data/LevelFile.h"
#include "data/state/LooksState.h"
#include "engine/Resources.h"
#include "framework/HybridDebug.h"

namespace {

// The section's file; null when it is missing or no JSON.
JsonValue ReadSection(const std::string& name) {
  const std::string path = LevelFile::SectionPath(name);
  auto file = TextAsset::Load(path);
  if (!file) return {};
  std::string error;
  JsonValue json = JsonValue::Parse(file->text, &error);
  if (!json.IsObject())
    HybridDebug::Log(DebugLogType::Error, "{} can't be read: {}", path, error.empty() ? "no object" : error);
  return json;
}

JsonValue ReadEntry(const Level& level) {
  if (!level.section) return {};
  return ReadSection(level.section->name)["DATA"][level.sectionJsonFileTagId];
}

}  // namespace

// Sections are numbered without a gap. What comes after a damaged one stays out as well: its levels would
// take other numbers, and with them other levels' results.
void DataManager::LoadSectionsData() {
  for (int num = int(sectionList.size()) + 1;; num++) {
    const std::string name = LevelFile::SectionName(num);
    if (!Resources::Exists(LevelFile::SectionPath(name))) return;
    const JsonValue file = ReadSection(name);
    if (!file.IsObject()) return;

    auto section = std::make_shared<Section>();
    section->id = num - 1;
    section->num = num;
    section->name = name;
    int index = 0;
    for (auto& entry : file["DATA"].Items()) {
      auto level = std::make_shared<Level>();
      level->section = section.get();
      level->sectionJsonFileTagId = index++;
      level->isLevelBonus = entry.Has("BONUS");
      LoadLevelTags(*level, entry);
      if (level->isLevelBonus) {
        section->levelBonus = level;
        continue;
      }
      level->worldLevelId = int(levelList.size());
      level->num = level->worldLevelId + 1;
      levelList.push_back(level);
      section->levelList.push_back(level);
    }
    if (int(section->levelList.size()) != LevelsPerSection)
      HybridDebug::Log(DebugLogType::Warning, "{} has {} normal levels, not {}", name,
                       section->levelList.size(), LevelsPerSection);
    sectionList.push_back(std::move(section));
  }
}

void DataManager::LoadLevelTags(Level& level, const JsonValue& entry) { LevelFile::ReadTags(level, entry); }

void DataManager::ReloadLevelTags(Level& level) {
  if (auto entry = ReadEntry(level); entry.IsObject()) LoadLevelTags(level, entry);
}

bool DataManager::LoadLevelData(Level& level) {
  auto entry = ReadEntry(level);
  return entry.IsObject() && LoadLevelData(level, entry["DATA"]);
}

bool DataManager::LoadLevelData(Level& level, const JsonValue& parts) {
  auto faults = LevelFile::LoadParts(level, parts, looksState.levelDefaultHeight);
  constexpr std::size_t enough = 5;
  for (std::size_t i = 0; i < faults.size() && i < enough; i++) {
    faults[i].entry = level.sectionJsonFileTagId + 1;
    HybridDebug::Log(DebugLogType::Error,
                     faults[i].Place(level.section ? level.section->name : "a level without section"));
  }
  return faults.empty();
}
