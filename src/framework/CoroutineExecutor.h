// Runs routines for classes that are no components, and brings callbacks from any thread to the main one. The
// composition root makes it first of all and keeps it across scenes.
#pragma once

#include <mutex>

#include "engine/Callback.h"
#include "engine/Component.h"

class CoroutineExecutor;

class ICoroutineExecutor {
 public:
  virtual ~ICoroutineExecutor() = default;

  virtual RoutineHandle Run(Routine routine) = 0;
  virtual void Stop(RoutineHandle routine) = 0;
  // Any thread; runs in the next frame's update.
  virtual void Invoke(Callback<> callback) = 0;
  template <class O, class F>
  void Invoke(O& owner, F function) {
    Invoke(Callback<>(owner, std::move(function)));
  }
};

class CoroutineExecutor final : public Component, public ICoroutineExecutor {
 public:
  static Ref<CoroutineExecutor> Instance();

  using ICoroutineExecutor::Invoke;
  RoutineHandle Run(Routine routine) override { return StartRoutine(std::move(routine)); }
  void Stop(RoutineHandle routine) override { routine.Stop(); }
  void Invoke(Callback<> callback) override;

  void OnCreate() override;
  void OnUpdate() override { InvokePending(); }

 private:
  void InvokePending();

  std::mutex lock;
  std::vector<Callback<>> pending;
};
