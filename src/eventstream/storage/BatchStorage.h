// Batches on disk, a file each: BASE/USER/events_TIME_REQUEST_PRIORITY, under one cap on the size of all.
// Offers the oldest of the highest priority. Never throws, and keeps no state: it needs no lock.
#pragma once

#include "eventstream/LogAction.h"
#include "eventstream/storage/FileSystemFacade.h"
#include "eventstream/storage/IBatchStorage.h"

class IDtoFormatter;

namespace eventstream {

class BatchStorage final : public IBatchStorage {
 public:
  BatchStorage(std::string baseDir, std::int64_t storageSizeLimitInBytes,
               std::shared_ptr<IDtoFormatter> dtoFormatter, std::shared_ptr<IFileSystemFacade> fileSystem,
               LogAction logAction = {});

  bool Save(const Batch& batch) override;
  Batch GetNextBatch(const std::string& userId) override;  // passes over what it can't read
  bool Remove(const Batch& batch) override;

 private:
  void TruncateStorage();
  Batch Read(const std::string& path) const;
  std::string OlderPathOf(const EventsBatch& batch) const;  // as earlier versions wrote it: without priority
  std::string PathOf(const EventsBatch& batch) const;
  const IDtoFormatter& Formatter() const;
  // False, and a line in the log, when the work throws.
  bool Try(std::string_view complaint, const std::function<void()>& work) const;

  const std::string _baseDir;
  const std::int64_t _storageSizeLimitInBytes;
  const std::shared_ptr<IDtoFormatter> _dtoFormatter;
  const std::shared_ptr<IFileSystemFacade> _fileSystem;
  const LogAction _logAction;
};

}  // namespace eventstream
