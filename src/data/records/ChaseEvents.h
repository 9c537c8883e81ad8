// The chase: three medals lie on levels ahead of the player, to be won before the event ends. The events that
// the server offers, and what the player won in each.
#pragma once

#include "data/records/Record.h"

// Where the medals lie, in levels from the player's level on. Below 0: no such medal.
struct Placement : BaseClientServerStoredData {
  int levelsRemaining = 0;  // fits when so many levels of the section lie ahead
  int gold = 0, silver = 0, bronze = 0;

  Placement Merge(const Placement& server) const;
  void Reset() { levelsRemaining = gold = silver = bronze = -1; }
  bool operator==(const Placement& o) const {
    return levelsRemaining == o.levelsRemaining && gold == o.gold && silver == o.silver && bronze == o.bronze;
  }
  void Bind(auto& f) {
    f("levelsRemaining", levelsRemaining)("gold", gold)("silver", silver)("bronze", bronze);
    BaseClientServerStoredData::Bind(f);
  }
};

struct ChaseConfig {
  struct Prize {
    int SkuId = 0;  // Sku
    ::SkuData SkuData;
    bool operator==(const Prize&) const = default;
    void Bind(auto& f) { f("SkuId", SkuId)("SkuData", SkuData); }
  };
  struct Prizes {
    std::vector<Prize> gold, silver, bronze;
    bool operator==(const Prizes&) const = default;
    void Bind(auto& f) { f("gold", gold)("silver", silver)("bronze", bronze); }
  };
  int minLevel = 0;                   // level number
  Placement defaultPlacement;         // where none of the others fits
  std::vector<Placement> placements;  // the first that fits
  Prizes prizes;
  bool operator==(const ChaseConfig&) const = default;
  void Bind(auto& f) {
    f("minLevel", minLevel)("defaultPlacement", defaultPlacement)("placements", placements)("prizes", prizes);
  }
};

struct ChaseEventData {
  std::string id, type;
  double start = 0, end = 0;  // Unix seconds
  std::string minVersion;
  int minLevel = 0;  // not read: config.minLevel counts
  std::string name;
  ChaseConfig config;
  bool operator==(const ChaseEventData&) const = default;
  void Bind(auto& f) {
    f("id", id)("type", type)("start", start)("end", end)("minVersion", minVersion)("minLevel", minLevel);
    f("name", name)("config", config);
  }
};

struct ChaseEventsData : ConfigurationRecord {
  std::vector<ChaseEventData> events;

  bool IsConsumable() const { return !events.empty(); }
  bool operator==(const ChaseEventsData&) const = default;
  void Bind(auto& f) { f("versionData", versionData)("segmentId", segmentId)("events", events); }
};

struct ChaseEventStoredData : BaseClientServerStoredData {
  bool active = false;
  std::string id;
  std::vector<std::string> pricesWon;  // "GOLD", "SILVER", "BRONZE"
  int playerLevel = 0;                 // the level reached when the medals were laid out; 0: not yet
  std::optional<Placement> rewardsPosition;

  ChaseEventStoredData Merge(const ChaseEventStoredData& server) const;
  void Reset();
  void Bind(auto& f) {
    f("active", active)("id", id)("pricesWon", pricesWon)("playerLevel", playerLevel);
    f("rewardsPosition", rewardsPosition);
    BaseClientServerStoredData::Bind(f);
  }
};

struct ChaseEventsStoredData : ProgressRecord {
  std::map<std::string, ChaseEventStoredData> storedEventStoredDatas;  // by event id

  ChaseEventStoredData* Get(const std::string& id);        // or none
  ChaseEventStoredData& Add(const ChaseEventData& event);  // the entry of the event, new where there was none
  ChaseEventsStoredData Merge(std::int64_t localVersion, std::int64_t serverVersion,
                              const ChaseEventsStoredData& server) const;
  void Reset() { storedEventStoredDatas.clear(); }
  void Bind(auto& f) {
    f("storedEventStoredDatas", storedEventStoredDatas)("versionData", versionData);
    BaseClientServerStoredData::Bind(f);
  }
};
