/*
 * Queues groups and passes them on one by one: Complete starts the next group after a success, and
 * inFlight keeps a second from starting before the answer.
 */
#include "eventstream/spare/EventSenders.h"

namespace eventstream {

void StoringEventSenderProxy::SendEvents(const std::vector<Event>& events, Answer callback) {
  {
    std::lock_guard guard(lock);
    groups.push_back(std::make_shared<Group>(Group{events, std::move(callback)}));
  }
  TrySend();
}

int StoringEventSenderProxy::UnsentCount() const {
  std::lock_guard guard(lock);
  return int(groups.size());
}

void StoringEventSenderProxy::TrySend() {
  std::unique_lock guard(lock);
  if (inFlight || groups.empty()) return;
  inFlight = true;
  const auto group = std::move(groups.front());
  groups.pop_front();
  // The inner sender may answer within the call, and Complete takes this lock again.
  guard.unlock();
  inner->SendEvents(group->events,
                    [self = shared_from_this(), group](bool sent) { self->Complete(group, sent); });
}

void StoringEventSenderProxy::Complete(const std::shared_ptr<Group>& group, bool sent) {
  {
    std::lock_guard guard(lock);
    inFlight = false;
    // Back at the front to keep the order. No new attempt starts here, or a dead connection would
    // be tried without a pause.
    if (!sent) return groups.push_front(group);
  }
  if (group->callback) group->callback(true);
  TrySend();
}

}  // namespace eventstream
