// The unit that is stored and sent: events of one user and one priority, under an id by which the server
// knows a repeated post. A finished batch is shared and never changes.
#pragma once

#include <chrono>
#include <memory>
#include <utility>

#include "eventstream/Event.h"

namespace eventstream {

enum class EventPriority { Normal, High };

inline constexpr const char* NullUserId = "_NULL";  // the user of events that have none

using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
using Moment = std::chrono::sys_time<Ticks>;

std::string NewGuid();                                       // random, "0f8fad5b-d9cb-469f-a165-70867728950e"
std::string IsoText(Moment moment);                          // "2024-01-31T23:59:59.1234567Z"
std::optional<Moment> FromIsoText(const std::string& text);  // with up to seven decimals

struct EventsBatch {
  EventPriority Priority = EventPriority::Normal;
  std::string UserId;
  std::string RequestId;
  Moment DateTime;  // of its creation
  std::vector<Event> Events;
  bool operator==(const EventsBatch&) const = default;
};
using Batch = std::shared_ptr<const EventsBatch>;

// The greater batch has the higher priority, then the later time; none is the least.
struct EventsBatchRelationalComparer {
  static std::strong_ordering Compare(const Batch& x, const Batch& y);
};

class IBatchFullnessChecker {
 public:
  virtual ~IBatchFullnessChecker() = default;
  virtual bool IsFull(const EventsBatch& batch) const = 0;
  virtual bool MayFill(std::size_t events) const = 0;  // false: so many never make a full batch
};

class EventsCountBatchFullnessChecker final : public IBatchFullnessChecker {
 public:
  explicit EventsCountBatchFullnessChecker(int maxBatchSize) : _maxBatchSize(maxBatchSize) {}
  bool IsFull(const EventsBatch& batch) const override { return std::ssize(batch.Events) >= _maxBatchSize; }
  bool MayFill(std::size_t events) const override { return std::cmp_greater_equal(events, _maxBatchSize); }

 private:
  int _maxBatchSize;
};

}  // namespace eventstream
