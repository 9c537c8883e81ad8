// The gateway to the analytics service. Without one nothing is recorded.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

class DeltaDNAManager {
 public:
  struct State {
    bool initialized = false;  // the service has started
    std::vector<std::int64_t> segmentIds;
    std::function<void(const std::string& stage, bool passed, const std::string& error)> loginFlow;
  };
  static inline State state;
  static void ResetState() { state = {}; }  // for tests

  // A step of the way from the login to the player's data.
  static void EventLoginFlow(const std::string& flowStage, bool hasPassed, const std::string& errorMessage = {}) {
    if (state.loginFlow) state.loginFlow(flowStage, hasPassed, errorMessage);
  }
  // The groups that the server put the player in; an empty list changes nothing.
  static void SetSegments(std::vector<std::int64_t> segmentIds) {
    if (!segmentIds.empty()) state.segmentIds = std::move(segmentIds);
  }
};
