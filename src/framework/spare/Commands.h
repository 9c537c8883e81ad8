// Further commands for the queue of CommandQueue.h: a routine, a function with a result, and something that
// the engine does over several frames.
#pragma once

#include <optional>

#include "framework/CommandQueue.h"

// Resolved when the routine has ended, failed with what it throws.
class GenericRoutineCommand final : public ActionCommand {
 public:
  explicit GenericRoutineCommand(Routine routine, int priority = NormalPriority)
      : ActionCommand(priority), _enumerator(std::move(routine)) {}
  void Execute(ICoroutineExecutor& executor) override;

 private:
  Routine WaitForIt();
  std::optional<Routine> _enumerator;
};

template <class T>
class GenericFuncCommand : public IAsyncCommand {
 public:
  explicit GenericFuncCommand(std::function<T()> function, int priority = ActionCommand::NormalPriority)
      : _func(std::move(function)), _priority(priority) {}
  int Priority() const override { return _priority; }
  void Execute(ICoroutineExecutor&) override { _promise->Resolve(_func()); }
  IPromiseBase OutCame() const override { return _promise; }
  const T& Result() const { return _promise->Value(); }  // the default until there is one

 protected:
  std::function<T()> _func;
  IPromise<T> _promise = NewPromise<T>();

 private:
  int _priority;
};

// Something the engine does over several frames.
class AsyncOperation {
 public:
  virtual ~AsyncOperation() = default;
  virtual bool IsDone() const = 0;
};

// Resolved with the operation one frame after it is done.
class EngineAsyncOperationcomand final : public GenericFuncCommand<std::shared_ptr<AsyncOperation>> {
 public:
  using GenericFuncCommand::GenericFuncCommand;
  void Execute(ICoroutineExecutor& executor) override;

 private:
  Routine WaitForIt(std::shared_ptr<AsyncOperation> operation);
};
