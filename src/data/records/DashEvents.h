// The dash: a race against other players through the next levels. The races that the server offers, and how
// far the player came in each.
#pragma once

#include "data/records/Record.h"

struct DashConfig {
  struct Sku {
    int skuId = 0;
    SkuData skuData;
    bool operator==(const Sku&) const = default;
    void Bind(auto& f) { f("skuId", skuId)("skuData", skuData); }
  };
  struct Prize {
    std::vector<int> positions;  // not read
    std::vector<Sku> skus;
    bool operator==(const Prize&) const = default;
    void Bind(auto& f) { f("positions", positions)("skus", skus); }
  };
  int finishAfter = 0;                       // not read
  int levelsPerEvent = 0;                    // steps to the finish
  int minEventLevel = 0, maxEventLevel = 0;  // not read
  int minimumLevel = 0;                      // map level from which the race is offered
  std::vector<Prize> prizes;                 // of the first four

  bool IsConsumable() const { return !prizes.empty(); }
  bool operator==(const DashConfig&) const = default;
  void Bind(auto& f) {
    f("finishAfter", finishAfter)("levelsPerEvent", levelsPerEvent)("minEventLevel", minEventLevel);
    f("maxEventLevel", maxEventLevel)("minimumLevel", minimumLevel)("prizes", prizes);
  }
};

struct DashEventData {
  std::string id, type, name;
  std::int64_t start = 0, end = 0;  // Unix seconds
  std::string minVersion;
  int bucketsize = 0;  // racers
  DashConfig config;

  std::int64_t GetTimeLeft() const { return end - BaseClientServerStoredData::GetCurrentUnixTime(); }
  bool operator==(const DashEventData&) const = default;
  void Bind(auto& f) {
    f("id", id)("type", type)("name", name)("start", start)("end", end)("minVersion", minVersion);
    f("bucketsize", bucketsize)("config", config);
  }
};

struct DashEventsData : ConfigurationRecord {
  std::vector<DashEventData> events;  // by priority

  bool IsConsumable() const;
  bool operator==(const DashEventsData&) const = default;
  void Bind(auto& f) { f("versionData", versionData)("segmentId", segmentId)("events", events); }
};

struct DashEventStoredData : BaseClientServerStoredData {
  bool active = false;
  std::string id;
  std::optional<int> level;  // number of the map level of the last step

  void Reset() { active = false, level.reset(); }
  void Bind(auto& f) {
    f("active", active)("id", id)("level", level);
    BaseClientServerStoredData::Bind(f);
  }
};

struct DashEventsStoredData : ProgressRecord {
  std::map<std::string, DashEventStoredData> storedEventStoredDatas;  // by "EVENT_BUCKET"
  std::optional<std::string> joinedTournament;                        // id of the race the player is in

  DashEventStoredData& Get(const std::string& key) {
    return storedEventStoredDatas[key];
  }  // made where missing
  DashEventsStoredData Merge(std::int64_t localVersion, std::int64_t serverVersion,
                             const DashEventsStoredData& server) const;
  void Reset() { storedEventStoredDatas.clear(); }
  void Bind(auto& f) {
    f("storedEventStoredDatas", storedEventStoredDatas)("versionData", versionData);
    f("joinedTournament", joinedTournament);
    BaseClientServerStoredData::Bind(f);
  }
};
