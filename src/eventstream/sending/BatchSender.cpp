/*
 * Empties the storage batch by batch: each round asks who the user is, takes the next batch, posts
 * it and removes it once delivered. A pass goes on until there is no batch, a post or a removal
 * fails, or the sender is paused or disposed.
 */
#include "eventstream/sending/BatchSender.h"

namespace eventstream {

BatchSender::BatchSender(std::shared_ptr<IBatchStorage> storage,
                         std::shared_ptr<IBatchSendStrategy> sendStrategy,
                         std::shared_ptr<IUserIdProvider> userIdProvider,
                         std::shared_ptr<IAuthorizedFlagProvider> authorizedFlagProvider, Period flushPeriod,
                         LogAction logAction)
    : Pausable(flushPeriod, std::move(logAction)),
      _storage(std::move(storage)),
      _sendStrategy(std::move(sendStrategy)),
      _userIdProvider(std::move(userIdProvider)),
      _authorizedFlagProvider(std::move(authorizedFlagProvider)) {
  Start("SendingLoopAsync", "timeout");
}

void BatchSender::Pass(std::stop_token stop) {
  while (IsRunning() && TrySendBatchAsync(stop)) {
  }
}

bool BatchSender::TrySendBatchAsync(const std::stop_token& stop) {
  // Asked anew for each batch, so a login or logout in the middle of a pass counts from the next
  // one.
  const std::string userId = _authorizedFlagProvider->IsAuthorized() ? _userIdProvider->GetUserId() : "";
  const Batch batch = _storage->GetNextBatch(userId);
  if (!batch) return false;
  // An anonymous batch is posted without the session even when somebody is logged in.
  const bool authorized = !userId.empty() && batch->UserId != NullUserId;
  ZkvEventSenderResult result = _sendStrategy->TrySendAsync(*batch, authorized, stop);
  // One that can't be removed would be the next again: it waits for a wake-up like a failed one.
  if (result.Success) return _storage->Remove(batch);
  // A stop cuts the post short. That is not told as a failure, and the batch is still stored.
  if (!stop.stop_requested()) SendFailed({batch, std::move(result.Response), result.Exception});
  return false;
}

}  // namespace eventstream
