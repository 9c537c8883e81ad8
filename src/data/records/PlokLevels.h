// The player's best result of every level played, by "lv" and the level's number.
#pragma once

#include "data/records/Record.h"

struct LevelUserInfo {
  int sc = 0;  // score
  int st = 0;  // stars
  bool operator==(const LevelUserInfo&) const = default;
  void Bind(auto& f) { f("sc", sc)("st", st); }
};

struct PlokLevels : ProgressRecord {
  std::map<std::string, LevelUserInfo> _levels;

  void SetLevel(const std::string& name, int score, int stars) { _levels[name] = {score, stars}; }
  std::optional<LevelUserInfo> GetLevel(const std::string& name) const {
    auto level = _levels.find(name);
    return level == _levels.end() ? std::nullopt : std::optional(level->second);
  }
  bool HasLevel(const std::string& name) const { return _levels.contains(name); }
  void Clear() { _levels.clear(); }
  void Reset() { Clear(); }
  PlokLevels Merge(std::int64_t localVersion, std::int64_t serverVersion, const PlokLevels& server) const;
  void Bind(auto& f) {
    f("_levels", _levels)("versionData", versionData);
    BaseClientServerStoredData::Bind(f);
  }
};
