/*
 * Gathers events in a queue that leaves as one group when it is full, when it is flushed or when
 * its first event has waited long enough. Dispatch sets the deadline and wakes the timer thread,
 * and Send clears both queue and deadline under the lock.
 */
#include "eventstream/spare/BufferingEventDispatcher.h"

namespace eventstream {

BufferingEventDispatcher::BufferingEventDispatcher(std::shared_ptr<IEventSender> sender)
    : sender(std::move(sender)), timer([this](std::stop_token stop) { RunTimer(stop); }) {}

void BufferingEventDispatcher::Dispatch(Event event) {
  std::unique_lock guard(lock);
  queue.push_back(std::move(event));
  // With a limit of 10 the tenth event takes the whole group along, on the caller's thread.
  if (std::ssize(queue) >= MaxQueueSize) return Send(guard);
  // Later events don't move the deadline, so a steady trickle can't put off the flush.
  if (due) return;
  due = std::chrono::steady_clock::now() + FlushDelay.load();
  changed.notify_one();
}

void BufferingEventDispatcher::Flush() {
  std::unique_lock guard(lock);
  Send(guard);
}

void BufferingEventDispatcher::Send(std::unique_lock<std::mutex>& guard) {
  due.reset();
  const auto group = std::make_shared<const std::vector<Event>>(std::exchange(queue, {}));
  guard.unlock();
  if (group->empty()) return;
  // The callback keeps the group and the listeners alive until the answer, without needing this
  // object.
  sender->SendEvents(*group, [group, failures = sendFailed](bool sent) {
    if (!sent) (*failures)(*group);
  });
}

void BufferingEventDispatcher::RunTimer(const std::stop_token& stop) {
  while (!stop.stop_requested()) {
    std::unique_lock guard(lock);
    if (!changed.wait(guard, stop, [&] { return due.has_value(); })) return;
    const auto awaited = *due;
    // True means that the deadline was cleared or replaced meanwhile: that group has left, and the
    // loop waits for the next one. False means that the time is up, or a stop came first, and the
    // group is sent.
    if (!changed.wait_until(guard, stop, awaited, [&] { return due != awaited; }))
      Guard("a timed flush of events", [&] { Send(guard); });
  }
}

}  // namespace eventstream
