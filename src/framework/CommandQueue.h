// Runs commands on the main thread, a few a frame, lowest priority number first. The next ones wait while
// more than four are under way.
//   Callback<> afterLogin(*this, &LoginService::AfterLogin);
//   _queue->Add(std::make_shared<ActionCommand>(afterLogin, ActionCommand::MaximumPriority));
#pragma once

#include "framework/CoroutineExecutor.h"
#include "framework/Promise.h"

// A unit of work, with a promise as its outcome.
class IAsyncCommand : public Tracked {
 public:
  virtual int Priority() const = 0;  // lower runs earlier
  virtual void Execute(ICoroutineExecutor& executor) = 0;
  virtual IPromiseBase OutCame() const = 0;
};

class ActionCommand : public IAsyncCommand {
 public:
  static constexpr int MaximumPriority = -10000, NormalPriority = 0, LowPriority = 10000;

  explicit ActionCommand(Callback<> action, int priority = NormalPriority)
      : _action(std::move(action)), _priority(priority) {}

  int Priority() const override { return _priority; }
  void SetPriority(int priority) { _priority = priority; }
  // The outcome fails with PromiseCanceledException when the action's owner is gone.
  void Execute(ICoroutineExecutor& executor) override;
  IPromiseBase OutCame() const override { return _promise; }

 protected:
  explicit ActionCommand(int priority) : _priority(priority) {}
  ICoroutineExecutor* _executor = nullptr;
  IPromise<> _promise = NewPromise<>();

 private:
  Callback<> _action;
  int _priority;
};

using CommandPtr = std::shared_ptr<IAsyncCommand>;

class IAsyncCommandsQueue {
 public:
  virtual ~IAsyncCommandsQueue() = default;
  virtual void Add(CommandPtr command) = 0;
  virtual void Start() = 0;
  virtual void Stop() = 0;  // commands wait until the next Start
};

class AsyncCommandsQueue : public IAsyncCommandsQueue, public Tracked {
 public:
  explicit AsyncCommandsQueue(std::shared_ptr<ICoroutineExecutor> executor)
      : _executor(std::move(executor)) {}

  void Add(CommandPtr command) override { _elementsInQueue.push_back(std::move(command)); }
  void Start() override;
  void Stop() override;
  const std::vector<CommandPtr>& FailedElements() const { return _failedElements; }

 protected:
  virtual void OnFinal(const CommandPtr& command);
  virtual void OnFail(const CommandPtr& command, const ExceptionPtr& exception);
  virtual void SortQueue();

 private:
  enum class QueuState { Started, Stopped };

  Routine Loop();
  void CheckState();
  void ProcessNext();
  void Execute(const CommandPtr& command);

  static constexpr std::size_t _maxParallelCommandToBeExecuted = 4;
  std::vector<CommandPtr> _elementsInQueue, _elementsInProcess, _failedElements;
  QueuState _state = QueuState::Stopped;
  std::shared_ptr<ICoroutineExecutor> _executor;
  RoutineHandle _loopCoroutine;
  bool checking = false, checkAgain = false;
};
