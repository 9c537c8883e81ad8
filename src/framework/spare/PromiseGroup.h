// Several promises as one. Members are promises that run already, or functions that make theirs when their
// turn comes.
//   auto group = std::make_shared<ParallelPromise>();        // always so: it lives until its members settle
//   group->AddPromise(LoadRewards());
//   group->AddPromise([this] { return LoadShop(); });
//   group->Start();
//   group->Result()->Then(…)->Catch(…);                      // the promises that resolved, in that order
// Members settle on one thread.
#pragma once

#include <limits>

#include "framework/Promise.h"

enum class GroupType { Sequence, Parallel };
enum class ItemState { Pending, Resolved, Failed, NotStarted };

// One member. It does not keep its promise alive before that is settled: the promise's handlers keep the
// group.
class PromiseItem {
 public:
  PromiseItem(IPromiseBase promise, float weight) : Weight(weight), running(promise) {}
  PromiseItem(std::function<IPromiseBase()> function, float weight)
      : Weight(weight), _promiseFunction(std::move(function)) {}

  float Weight;
  IPromiseBase Promise() const { return running.lock(); }
  ItemState State() const;
  // Makes the promise, once; what the function throws is its failure. None when there is nothing to start.
  IPromiseBase Start();

 private:
  std::weak_ptr<PromiseBase> running;
  std::function<IPromiseBase()> _promiseFunction;
};

class PromiseGroupBase : public std::enable_shared_from_this<PromiseGroupBase> {
 public:
  using Promises = std::vector<IPromiseBase>;

  virtual ~PromiseGroupBase() = default;
  virtual GroupType Type() const = 0;
  void AddPromise(std::function<IPromiseBase()> function, float weight = 1);
  void AddPromise(IPromiseBase promise, float weight = 1);
  void Start();
  const IPromise<Promises>& Result() const { return _result; }
  float Progress() const { return _result->GetProgress(); }  // by weight

 protected:
  virtual void OnPromiseFailed(const IPromiseBase& promise, const ExceptionPtr& exception) = 0;
  virtual void OnPromiseDone() = 0;  // only while started and not settled
  void Resolve() { _result->Resolve(_promisesDone); }
  void StartItem(std::size_t index);

  std::vector<std::shared_ptr<PromiseItem>> _promisesItemToBeExecuted;  // not found settled yet
  IPromise<Promises> _result = NewPromise<Promises>();

 private:
  void SetupCallbacks(const IPromiseBase& promise);
  void CheckPromiseInExecution();
  void Advance();
  void ReportProgress();

  Promises _promisesDone;
  float _totalWeight = 0, _doneWeight = 0;
  bool _started = false;
};

// All at once, or at most so many at a time. Settles when none is left: a failed member does not stop the
// others, but then the result fails with "Promise Bundle failed".
class ParallelPromise final : public PromiseGroupBase {
 public:
  struct FailedPromiseInfo {
    IPromiseBase _promise;
    ExceptionPtr _exception;
  };
  explicit ParallelPromise(int maxAsyncProcess = std::numeric_limits<int>::max())
      : _maxAsyncProcess(std::size_t(std::max(maxAsyncProcess, 1))) {}
  GroupType Type() const override { return GroupType::Parallel; }
  const std::vector<FailedPromiseInfo>& FailedPromises() const { return _failedPromises; }

 private:
  void OnPromiseFailed(const IPromiseBase& promise, const ExceptionPtr& exception) override;
  void OnPromiseDone() override;
  std::vector<FailedPromiseInfo> _failedPromises;
  std::size_t _maxAsyncProcess;
};

// One after the other. The first failure is the result's, and what has not begun never does.
class PromisesChain final : public PromiseGroupBase {
 public:
  GroupType Type() const override { return GroupType::Sequence; }

 private:
  void OnPromiseFailed(const IPromiseBase& promise, const ExceptionPtr& exception) override;
  void OnPromiseDone() override;
  ExceptionPtr failure;
};
