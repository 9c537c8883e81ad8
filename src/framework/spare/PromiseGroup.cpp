#include "framework/spare/PromiseGroup.h"

// ---- A member

ItemState PromiseItem::State() const {
  auto promise = Promise();
  return promise            ? ItemState(promise->State())
         : _promiseFunction ? ItemState::NotStarted
                            : ItemState::Pending;
}

IPromiseBase PromiseItem::Start() {
  if (!_promiseFunction) return nullptr;
  auto make = std::exchange(_promiseFunction, nullptr);
  IPromiseBase promise;
  try {
    promise = make();
    if (!promise) throw NullReferenceException("a member's function gave no promise");
  } catch (...) {
    promise = ::Promise<>::Failed(ExceptionPtr::Current());
  }
  running = promise;
  return promise;
}

// ---- What both kinds share

void PromiseGroupBase::AddPromise(std::function<IPromiseBase()> function, float weight) {
  _totalWeight += weight;
  _promisesItemToBeExecuted.push_back(std::make_shared<PromiseItem>(std::move(function), weight));
}

void PromiseGroupBase::AddPromise(IPromiseBase promise, float weight) {
  _totalWeight += weight;
  _promisesItemToBeExecuted.push_back(std::make_shared<PromiseItem>(promise, weight));
  SetupCallbacks(promise);
}

void PromiseGroupBase::Start() {
  _started = true;
  Advance();
}

void PromiseGroupBase::StartItem(std::size_t index) {
  if (auto promise = _promisesItemToBeExecuted[index]->Start()) SetupCallbacks(promise);
}

void PromiseGroupBase::SetupCallbacks(const IPromiseBase& promise) {
  if (!promise) return;
  auto self = shared_from_this();
  promise->AddProgressHandler(Always, [self] { self->ReportProgress(); });
  promise->AddFailHandler(Always, [self, raw = promise.get()](const ExceptionPtr& exception) {
    self->OnPromiseFailed(raw->shared_from_this(), exception);
  });
  promise->AddFinallyHandler(Always, [self] { self->CheckPromiseInExecution(); });
}

void PromiseGroupBase::CheckPromiseInExecution() {
  std::erase_if(_promisesItemToBeExecuted, [this](auto& item) {
    ItemState state = item->State();
    if (state != ItemState::Resolved && state != ItemState::Failed) return false;
    if (state == ItemState::Resolved) _promisesDone.push_back(item->Promise());
    _doneWeight += item->Weight;
    return true;
  });
  Advance();
}

// Members may settle inside one another's handlers: the group settles once.
void PromiseGroupBase::Advance() {
  if (_started && _result->State() == PromiseState::Pending) OnPromiseDone();
}

void PromiseGroupBase::ReportProgress() {
  if (_result->State() != PromiseState::Pending) return;
  float sum = _doneWeight;
  for (auto& item : _promisesItemToBeExecuted)
    if (auto promise = item->Promise()) sum += promise->GetProgress() * item->Weight;
  _result->SetProgress(_totalWeight == 0 ? 0 : sum / _totalWeight);
}

// ---- The two kinds

void ParallelPromise::OnPromiseFailed(const IPromiseBase& promise, const ExceptionPtr& exception) {
  _failedPromises.push_back({promise, exception});
}

void ParallelPromise::OnPromiseDone() {
  if (_promisesItemToBeExecuted.empty()) {
    if (_failedPromises.empty())
      Resolve();
    else
      _result->Fail(Exception("Promise Bundle failed"));
    return;
  }
  // Starting one may settle it at once, which shortens the list.
  for (std::size_t i = 0; i < std::min(_maxAsyncProcess, _promisesItemToBeExecuted.size()); i++) StartItem(i);
}

void PromisesChain::OnPromiseFailed(const IPromiseBase&, const ExceptionPtr& exception) {
  if (!failure) failure = exception;
}

void PromisesChain::OnPromiseDone() {
  if (failure)
    _result->Fail(failure);
  else if (_promisesItemToBeExecuted.empty())
    Resolve();
  else
    StartItem(0);
}
