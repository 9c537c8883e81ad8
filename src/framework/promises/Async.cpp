/*
 * Registers the frames of waiting coroutines, so that one which is never resumed is still
 * destroyed, with its WaitingFunction or at shutdown. Take removes the entry under the lock, so
 * only one caller gets the frame.
 */
#include "framework/Async.h"

#include <map>
#include <mutex>

#include "engine/Engine.h"

namespace {

std::mutex lock;
auto& all = *new std::map<const WaitingFunction*, std::coroutine_handle<>>;  // threads outlive static objects

// Their promises stay pending: nobody goes on.
void EndAll() {
  for (std::unique_lock guard(lock); !all.empty(); guard.lock()) {
    const auto frame = all.extract(all.begin()).mapped();
    // Destroying a frame can end other WaitingFunctions, whose Take needs this lock and changes
    // the map; hence a fresh begin() each round.
    guard.unlock();
    frame.destroy();  // others may go with it
  }
}

const EnginePart part([](Engine& engine) {
  engine.On(Engine::Phase::SHUTDOWN, "functions that wait", EndAll);
});

}  // namespace

WaitingFunction::WaitingFunction(std::coroutine_handle<> frame) {
  std::lock_guard guard(lock);
  all[this] = frame;
}

WaitingFunction::~WaitingFunction() {
  if (const auto frame = Take()) frame.destroy();
}

std::coroutine_handle<> WaitingFunction::Take() {
  std::lock_guard guard(lock);
  auto entry = all.extract(this);
  return entry ? entry.mapped() : nullptr;
}
