#include "framework/ThreadSynchronizer.h"

void ThreadSynchronizer::ExecuteOnThread(Callback<> action) {
  std::lock_guard guard(_lock);
  _actionToBeDone.push_back(std::move(action));
}

void ThreadSynchronizer::Check() {
  std::vector<Callback<>> present;
  {
    std::lock_guard guard(_lock);
    present.swap(_actionToBeDone);
  }
  for (auto& action : present) Guard("an action of another thread", [&] { action(); });
}

void EngineThreadSynchronizer::Start() {
  State before = std::exchange(_state, State::Started);
  if (before == State::Stopped) _coroutine = _coroutineExecutor.Run(Loop());
}

void EngineThreadSynchronizer::Stop() {
  std::exchange(_coroutine, {}).Stop();  // the executor may be gone at the end of the game
  _state = State::Stopped;
}

void EngineThreadSynchronizer::Pause() {
  if (IsRunning()) _state = State::Paused;  // the loop goes on waiting; without one there is nothing to pause
}

Routine EngineThreadSynchronizer::Loop() {
  while (true) {
    if (!IsRunning()) co_await Until([this] { return IsRunning(); });
    switch (_waitingType) {
      case EngineWaitingFunction::Yield: co_await NextFrame(); break;
      case EngineWaitingFunction::EndOfFrame: co_await EndOfFrame(); break;
      case EngineWaitingFunction::PhysicUpdate: co_await FixedStep(); break;
    }
    Check();
  }
}
