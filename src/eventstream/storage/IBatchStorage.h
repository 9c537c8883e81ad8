// Keeps batches until they are delivered. The batching loop saves while the sending loop chooses and removes.
#pragma once

#include "eventstream/EventsBatch.h"

namespace eventstream {

class IBatchStorage {
 public:
  virtual ~IBatchStorage() = default;
  virtual bool Save(const Batch& batch) = 0;
  // Of that user's batches and the anonymous ones; without a user only of the latter. None: there is none.
  virtual Batch GetNextBatch(const std::string& userId) = 0;
  virtual bool Remove(const Batch& batch) = 0;
};

}  // namespace eventstream
