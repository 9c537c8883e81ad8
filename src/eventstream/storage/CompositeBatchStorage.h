// Storages in a row: a batch goes to the first that takes it, and the greatest of their candidates is next.
#pragma once

#include <algorithm>

#include "eventstream/storage/IBatchStorage.h"

namespace eventstream {

class CompositeBatchStorage final : public IBatchStorage {
 public:
  explicit CompositeBatchStorage(std::vector<std::shared_ptr<IBatchStorage>> storages)
      : _storages(std::move(storages)) {}

  bool Save(const Batch& batch) override {
    return std::ranges::any_of(_storages, [&](auto& storage) { return storage->Save(batch); });
  }

  Batch GetNextBatch(const std::string& userId) override {
    Batch next;
    for (auto& storage : _storages) {
      Batch candidate = storage->GetNextBatch(userId);
      if (EventsBatchRelationalComparer::Compare(candidate, next) > 0) next = std::move(candidate);
    }
    return next;
  }

  bool Remove(const Batch& batch) override {
    return std::ranges::any_of(_storages, [&](auto& storage) { return storage->Remove(batch); });
  }

 private:
  const std::vector<std::shared_ptr<IBatchStorage>> _storages;
};

}  // namespace eventstream
