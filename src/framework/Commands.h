// Units of work for the command queue, each with a promise as its outcome.
#pragma once

#include <optional>

#include "framework/CoroutineExecutor.h"
#include "framework/Promise.h"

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
