#include "framework/spare/Commands.h"

void GenericRoutineCommand::Execute(ICoroutineExecutor& executor) {
  _executor = &executor;
  executor.Run(WaitForIt());
}

Routine GenericRoutineCommand::WaitForIt() {
  auto outcome = _promise;  // the command may be gone as soon as it is settled
  ExceptionPtr error;
  try {
    co_await std::move(*_enumerator);
  } catch (...) {
    error = ExceptionPtr::Current();
  }
  if (error)
    outcome->Fail(error);
  else
    outcome->Resolve();
}

void EngineAsyncOperationcomand::Execute(ICoroutineExecutor& executor) { executor.Run(WaitForIt(_func())); }

Routine EngineAsyncOperationcomand::WaitForIt(std::shared_ptr<AsyncOperation> operation) {
  auto outcome = _promise;
  while (!operation->IsDone()) co_await NextFrame();
  co_await NextFrame();
  outcome->Resolve(operation);
}
