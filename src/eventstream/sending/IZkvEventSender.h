// One delivery of a batch. Called on the sending loop's thread, which waits in it for the answer, or until it
// is told to stop.
#pragma once

#include <span>
#include <stop_token>

#include "backend/HttpResponse.h"
#include "eventstream/EventsBatch.h"

namespace eventstream {

struct ZkvEventSenderResult {
  bool Success = false;
  std::optional<HttpResponseWithStringContent> Response;
  ExceptionPtr Exception;  // when there is no response
};

class IZkvEventSender {
 public:
  virtual ~IZkvEventSender() = default;
  virtual ZkvEventSenderResult SendAsync(std::span<const Event> events, const std::string& requestId,
                                         bool isAuthorized, std::stop_token stop) = 0;
};

class IBatchSendStrategy {
 public:
  virtual ~IBatchSendStrategy() = default;
  virtual ZkvEventSenderResult TrySendAsync(const EventsBatch& batch, bool isAuthorized,
                                            std::stop_token stop) = 0;
};

// Once, without a retry.
class SimpleBatchSendStrategy final : public IBatchSendStrategy {
 public:
  explicit SimpleBatchSendStrategy(std::shared_ptr<IZkvEventSender> sender) : _sender(std::move(sender)) {}
  ZkvEventSenderResult TrySendAsync(const EventsBatch& batch, bool isAuthorized,
                                    std::stop_token stop) override {
    return _sender->SendAsync(batch.Events, batch.RequestId, isAuthorized, std::move(stop));
  }

 private:
  std::shared_ptr<IZkvEventSender> _sender;
};

}  // namespace eventstream
