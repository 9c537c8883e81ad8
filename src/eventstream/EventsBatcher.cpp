/*
 * Callers put events into one of two queues under a short lock, and the loop's thread takes them
 * out one by one, so storage is touched only there. A pass first empties the high queue, then
 * sorts normal events into the open batch of their user, then saves all open batches if a flush
 * was asked for. Flushes are numbered, so that a waiting caller can tell when its own is done. The
 * queues, the counters and the flush numbers are shared under one mutex; the open batches belong
 * to the loop alone.
 */
#include "eventstream/EventsBatcher.h"

#include "engine/Time.h"

namespace eventstream {

namespace {
// A label for the log, which stays the same while the event is handed on.
std::uint32_t GetEventHash(const Event& event) {
  const void* fields = event.Fields.Members().data();
  return std::uint32_t(std::hash<std::string>()(event.Name) * 397 ^ std::hash<const void*>()(fields));
}
}  // namespace

EventsBatcher::EventsBatcher(std::shared_ptr<IPausable> batchSender,
                             std::shared_ptr<IUserIdProvider> userIdProvider,
                             std::shared_ptr<IBatchStorage> storage,
                             std::shared_ptr<IBatchFullnessChecker> fullnessChecker, Period flushPeriod,
                             LogAction logAction)
    : Pausable(flushPeriod, std::move(logAction)),
      _batchSender(std::move(batchSender)),
      _userIdProvider(std::move(userIdProvider)),
      _storage(std::move(storage)),
      _batchFullnessChecker(std::move(fullnessChecker)) {
  // Last, since the loop may call Pass at once and needs every member built.
  Start("BatchingLoopAsync", "events");
}

// ---- On the callers' threads

void EventsBatcher::Add(Event event, EventPriority priority, bool skipUserId) {
  if (_logAction) _logAction("EventsBatcher.Add added event with hash {} to queue.", GetEventHash(event));
  Enqueue({.Event = std::move(event)}, priority, skipUserId);
}

void EventsBatcher::AddDeferred(Maker make) {
  // User and time are taken now, although the event is made later.
  Enqueue({.make = std::move(make)}, EventPriority::Normal, false);
}

// Waking a thread costs the caller more than all the rest, so the loop sleeps on while it would save nothing.
void EventsBatcher::Enqueue(UserEvent event, EventPriority priority, bool skipUserId) {
  auto& queue = _events.at(std::size_t(priority));
  // Asked on the caller's thread and outside the lock, so the event belongs to the user of this
  // moment and a slow source holds up no other caller.
  if (!skipUserId) event.UserId = _userIdProvider->GetUserId();
  if (event.UserId.empty()) event.UserId = NullUserId;
  event.added = Moment(std::chrono::milliseconds(Calendar::UtcMilliseconds()));
  std::unique_lock guard(queues);
  queue.push_back(std::move(event));
  // Counts the open batches of all users together, so it may wake the loop too early but not too
  // late. With a limit of 10, 7 in open batches and 3 queued wake it.
  const std::size_t unsaved = queue.size() + inOpenBatches;
  guard.unlock();
  if (priority == EventPriority::High || _batchFullnessChecker->MayFill(unsaved)) ReleaseWaitHandler();
}

std::uint64_t EventsBatcher::AskForFlush() {
  if (!IsRunning()) return 0;
  std::unique_lock guard(queues);
  const std::uint64_t number = ++flushesAsked;
  guard.unlock();
  ReleaseWaitHandler();
  return number;
}

bool EventsBatcher::FlushWithin(std::chrono::milliseconds patience) {
  const std::uint64_t number = AskForFlush();
  std::unique_lock guard(queues);
  // The condition is tested before waiting, so a flush that finished in between is not missed. One
  // pass may answer several: with 4 and 5 asked, flushesDone becomes 5 and frees both.
  return number != 0 && flushed.wait_for(guard, patience, [&] { return flushesDone >= number; });
}

// ---- On the loop's thread

void EventsBatcher::Pass(std::stop_token stop) {
  std::unique_lock guard(queues);
  const std::uint64_t asked = flushesAsked;  // read first: a flush takes in all that was added before it
  guard.unlock();

  SendHighPriorityEventsImmediately();
  BatchingNormalPriorityEvents(stop);
  // A stop may have left events in the queue, so the flush is not reported as done.
  if (asked == flushesDone || stop.stop_requested()) return;

  _logAction("BatchingNormalPriorityEvents flushes all batches.");
  // If a save throws, this batch and those after it stay, and flushesDone stays behind, so the
  // next pass tries again.
  for (auto open = _batches.begin(); open != _batches.end(); open = _batches.erase(open)) Save(open->second);
  guard.lock();
  inOpenBatches = 0;
  flushesDone = asked;
  flushed.notify_all();
}

void EventsBatcher::SendHighPriorityEventsImmediately() {
  constexpr const char* step = "SendHighPriorityEventsImmediately";
  for (;; urgent.reset()) {
    // Still set when the last save threw; it is then saved again under the same RequestId before
    // another event is taken.
    if (!urgent) {
      auto next = Take(EventPriority::High);
      if (!next) return;
      urgent = NewBatch(EventPriority::High, *next);
      Append(step, *urgent, std::move(next->Event));
    }
    _logAction("{} saves batch with RequestId = {}", step, urgent->RequestId);
    Save(urgent);
  }
}

void EventsBatcher::BatchingNormalPriorityEvents(const std::stop_token& stop) {
  constexpr const char* step = "BatchingNormalPriorityEvents";
  while (!stop.stop_requested()) {
    auto next = Take(EventPriority::Normal);
    if (!next) return;
    // Before the lookup, so that a dropped event opens no empty batch.
    if (!Make(*next)) continue;
    if (!_batches.contains(next->UserId)) {
      const auto fresh = _batches[next->UserId] = NewBatch(EventPriority::Normal, *next);
      _logAction("{} created batch with RequestId = {}", step, fresh->RequestId);
    }
    const OpenBatch batch = _batches[next->UserId];
    Append(step, *batch, std::move(next->Event));
    // A full batch whose save threw is still open: the user's next event makes it 11 of 10, which
    // counts as full and is saved again.
    if (!_batchFullnessChecker->IsFull(*batch)) continue;
    _logAction("{} saves batch with RequestId = {}", step, batch->RequestId);
    Save(batch);
    _batches.erase(next->UserId);
  }
}

std::optional<EventsBatcher::UserEvent> EventsBatcher::Take(EventPriority priority) {
  std::lock_guard guard(queues);
  auto& queue = _events[std::size_t(priority)];
  // Counted under the same lock as the removal, so Enqueue sees no event vanish: 3 queued and 6
  // open become 2 and 7.
  inOpenBatches = !queue.empty();  // the one in hand
  for (auto& [user, batch] : _batches) inOpenBatches += batch->Events.size();
  if (queue.empty()) return {};
  UserEvent first = std::move(queue.front());
  queue.pop_front();
  return first;
}

bool EventsBatcher::Make(UserEvent& event) const {
  if (!event.make) return true;
  try {
    auto made = event.make();
    if (made) event.Event = std::move(*made);
    return made.has_value();
  } catch (const std::exception& error) {
    // Caught here, so a failing maker costs its own event and not the rest of the pass.
    _logAction("BatchingLoopAsync exception! {}", error.what());
    return false;
  }
}

// Files are ordered by the millisecond in their names, so no two batches get the same.
EventsBatcher::OpenBatch EventsBatcher::NewBatch(EventPriority priority, const UserEvent& first) {
  // With the last batch at 1000 ms, events added at 1000 and 990 give 1001 and 1002. Times rise
  // even when the clock is set back.
  lastCreation = std::max(first.added, lastCreation + std::chrono::milliseconds(1));
  return std::make_shared<EventsBatch>(EventsBatch{priority, first.UserId, NewGuid(), lastCreation});
}

void EventsBatcher::Append(const char* step, EventsBatch& batch, Event event) {
  if (_logAction)
    _logAction("{} added event with hash {} to batch with RequestId = {}", step, GetEventHash(event),
               batch.RequestId);
  batch.Events.push_back(std::move(event));
}

void EventsBatcher::Save(const Batch& batch) {
  // Stored first, so that the woken sender finds it.
  _storage->Save(batch);
  _batchSender->Flush();
}

}  // namespace eventstream
