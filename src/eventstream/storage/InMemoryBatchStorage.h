// The last so many batches, for as long as the process lives. Offers the newest of the highest priority.
#pragma once

#include <deque>
#include <mutex>

#include "eventstream/storage/IBatchStorage.h"

namespace eventstream {

class InMemoryBatchStorage final : public IBatchStorage {
 public:
  explicit InMemoryBatchStorage(int batchLimit) : _batchLimit(batchLimit) {}

  bool Save(const Batch& batch) override {
    std::lock_guard guard(lock);
    _batches.push_back(batch);
    if (std::ssize(_batches) > _batchLimit) _batches.pop_front();
    return true;
  }

  Batch GetNextBatch(const std::string& userId) override {
    std::lock_guard guard(lock);
    Batch next;
    for (auto& batch : _batches) {
      if (batch->UserId != NullUserId && batch->UserId != userId) continue;
      if (EventsBatchRelationalComparer::Compare(batch, next) > 0) next = batch;
    }
    return next;
  }

  bool Remove(const Batch& batch) override {
    std::lock_guard guard(lock);
    return std::erase(_batches, batch) > 0;
  }

 private:
  const int _batchLimit;
  std::mutex lock;
  std::deque<Batch> _batches;
};

}  // namespace eventstream
