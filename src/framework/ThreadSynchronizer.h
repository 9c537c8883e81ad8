// Hands results of other threads to the game's main thread, once a frame and in order.
//   synchronizer->ExecuteOnThread(*this, [this, text] { Show(text); });
//   return synchronizer->GetOnThread(http->Send(request));    // the same outcome, settled on the main thread
#pragma once

#include <mutex>
#include <vector>

#include "framework/CoroutineExecutor.h"
#include "framework/Promise.h"

// The wait between two looks at the queue: a frame, the end of the frame, the next fixed step.
enum class EngineWaitingFunction { Yield, EndOfFrame, PhysicUpdate };

class IThreadSynchronizer : public Tracked {
 public:
  // Never inside this call, always at a later look; kept while stopped or paused. Any thread.
  virtual void ExecuteOnThread(Callback<> action) = 0;
  template <class O, class F>
  void ExecuteOnThread(O& owner, F function) {
    ExecuteOnThread(Callback<>(owner, std::move(function)));
  }
  // A promise with the source's outcome, settled on the main thread. Any thread.
  template <class T>
  IPromise<T> GetOnThread(const IPromise<T>& source);
  IPromise<> GetOnTrhead(const IPromise<>& source) { return GetOnThread(source); }

  virtual void Start() = 0;
  virtual void Stop() = 0;
  virtual void Pause() = 0;
};

class ThreadSynchronizer : public IThreadSynchronizer {
 public:
  using IThreadSynchronizer::ExecuteOnThread;
  void ExecuteOnThread(Callback<> action) override;
  bool IsRunning() const { return _state == State::Started; }

 protected:
  enum class State { Started, Stopped, Paused };
  void Check();  // runs what is queued by now
  State _state = State::Stopped;

 private:
  std::mutex _lock;
  std::vector<Callback<>> _actionToBeDone;
};

class EngineThreadSynchronizer final : public ThreadSynchronizer {
 public:
  EngineThreadSynchronizer(ICoroutineExecutor& executor, EngineWaitingFunction waiting)
      : _coroutineExecutor(executor), _waitingType(waiting) {}
  void Start() override;
  void Stop() override;
  void Pause() override;

 private:
  Routine Loop();

  ICoroutineExecutor& _coroutineExecutor;
  EngineWaitingFunction _waitingType;
  RoutineHandle _coroutine;
};

// ----

template <class T>
IPromise<T> IThreadSynchronizer::GetOnThread(const IPromise<T>& source) {
  auto mirror = NewPromise<T>(source->Name);
  // The source holds this handler, so the handler must not hold the source.
  source->Finally(*this, [this, mirror, weak = std::weak_ptr(source)] {
    ExecuteOnThread(Always, [mirror, source = weak.lock()] {
      if (source->State() == PromiseState::Failed)
        mirror->Fail(source->Error());
      else if constexpr (std::is_void_v<T>)
        mirror->Resolve();
      else
        mirror->Resolve(source->Value());
    });
  });
  return mirror;
}
