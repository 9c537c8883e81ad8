#include "framework/CoroutineExecutor.h"

#include "engine/Engine.h"
#include "engine/Scene.h"

static const Register<CoroutineExecutor> type;

namespace {
struct Only {
  Once<CoroutineExecutor> instance;
};
}  // namespace

Ref<CoroutineExecutor> CoroutineExecutor::Instance() { return Engine::Get().Part<Only>().instance; }

void CoroutineExecutor::OnCreate() { Engine::Get().Part<Only>().instance.Claim(*this); }

void CoroutineExecutor::Invoke(Callback<> callback) {
  std::lock_guard guard(lock);
  pending.push_back(std::move(callback));
}

void CoroutineExecutor::InvokePending() {
  std::vector<Callback<>> present;
  {
    std::lock_guard guard(lock);
    present.swap(pending);
  }
  for (auto& callback : present) Guard("a callback of another thread", [&] { callback(); });
}
