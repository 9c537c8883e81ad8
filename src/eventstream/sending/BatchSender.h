// Delivers stored batches on a thread of its own, one at a time, for as long as that succeeds. What fails
// stays stored, and goes again under the same request id at the next wake-up.
#pragma once

#include "eventstream/Pausable.h"
#include "eventstream/UserProviders.h"
#include "eventstream/sending/IZkvEventSender.h"
#include "eventstream/storage/IBatchStorage.h"

namespace eventstream {

struct ZkvEventStreamSendFailedDto {
  eventstream::Batch Batch;
  std::optional<HttpResponseWithStringContent> Response;
  ExceptionPtr Exception;
};
using SendFailedEvent = AnyThreadEvent<const ZkvEventStreamSendFailedDto&>;

class IBatchSender : public virtual IPausable {
 public:
  SendFailedEvent SendFailed;  // on the sending loop's thread
};

class BatchSender final : public Pausable, public IBatchSender {
 public:
  BatchSender(std::shared_ptr<IBatchStorage> storage, std::shared_ptr<IBatchSendStrategy> sendStrategy,
              std::shared_ptr<IUserIdProvider> userIdProvider,
              std::shared_ptr<IAuthorizedFlagProvider> authorizedFlagProvider, Period flushPeriod,
              LogAction logAction = {});
  ~BatchSender() override { Dispose(); }

  void Flush() override { ReleaseWaitHandler(); }

 private:
  void Pass(std::stop_token stop) override;
  bool TrySendBatchAsync(const std::stop_token& stop);  // true: one is delivered and gone

  const std::shared_ptr<IBatchStorage> _storage;
  const std::shared_ptr<IBatchSendStrategy> _sendStrategy;
  const std::shared_ptr<IUserIdProvider> _userIdProvider;
  const std::shared_ptr<IAuthorizedFlagProvider> _authorizedFlagProvider;
};

}  // namespace eventstream
