#include "framework/CommandQueue.h"

#include "framework/HybridDebug.h"

void ActionCommand::Execute(ICoroutineExecutor& executor) {
  _executor = &executor;
  if (!_action.Alive()) return _promise->Fail(PromiseCanceledException("the owner of the action is gone"));
  _action();
  _promise->Resolve();
}

void AsyncCommandsQueue::Start() {
  if (_state == QueuState::Started) return;
  _state = QueuState::Started;
  _loopCoroutine = _executor->Run(Loop());
}

void AsyncCommandsQueue::Stop() {
  if (_state == QueuState::Stopped) return;
  _state = QueuState::Stopped;
  std::exchange(_loopCoroutine, {}).Stop();  // the executor may be gone at the end of the game
}

Routine AsyncCommandsQueue::Loop() {
  while (true) {
    co_await NextFrame();
    CheckState();
  }
}

// Commands that are settled at once let the next ones run in the same check, however many there are.
void AsyncCommandsQueue::CheckState() {
  checkAgain = true;
  if (checking) return;
  checking = true;
  while (std::exchange(checkAgain, false))
    if (_state == QueuState::Started && !_elementsInQueue.empty() &&
        _elementsInProcess.size() <= _maxParallelCommandToBeExecuted)
      ProcessNext();
  checking = false;
}

void AsyncCommandsQueue::ProcessNext() {
  std::size_t count = std::min(_maxParallelCommandToBeExecuted, _elementsInQueue.size());
  for (std::size_t i = 0; i < count && !_elementsInQueue.empty(); i++) {
    SortQueue();  // the command before may have added a more urgent one
    CommandPtr command = std::move(_elementsInQueue.front());
    _elementsInQueue.erase(_elementsInQueue.begin());
    if (command->OutCame()->State() == PromiseState::Pending) {
      Execute(command);
    } else {
      HybridDebug::Log(DebugLogType::Log, "trying to execute a command already solved {}",
                       TypeNameOf(*command));
      CheckState();
    }
  }
}

void AsyncCommandsQueue::Execute(const CommandPtr& command) {
  _elementsInProcess.push_back(command);
  auto outcome = command->OutCame();
  try {
    command->Execute(*_executor);
  } catch (...) {
    auto exception = ExceptionPtr::Current();
    HybridDebug::LogError("a command failed: " + TypeNameOf(*command), *exception);
    if (outcome->State() == PromiseState::Pending) outcome->Fail(exception);
  }
  // The list of those under way keeps the command until then.
  std::weak_ptr<IAsyncCommand> weak = command;
  outcome->WhenSettled(*this, [this, weak] {
    auto done = weak.lock();
    if (!done) return;
    if (auto exception = done->OutCame()->Error()) OnFail(done, exception);
    OnFinal(done);
  });
}

void AsyncCommandsQueue::OnFinal(const CommandPtr& command) {
  std::erase(_elementsInProcess, command);
  CheckState();
}

void AsyncCommandsQueue::OnFail(const CommandPtr& command, const ExceptionPtr&) {
  _failedElements.push_back(command);
  CheckState();
}

// The queue is in order but for what came last.
void AsyncCommandsQueue::SortQueue() {
  auto earlier = [](auto& a, auto& b) { return a->Priority() < b->Priority(); };
  for (auto next = _elementsInQueue.begin(); next != _elementsInQueue.end(); ++next)
    std::rotate(std::upper_bound(_elementsInQueue.begin(), next, *next, earlier), next, next + 1);
}
