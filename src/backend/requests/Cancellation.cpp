#include "backend/Cancellation.h"

#include <limits>

#include "engine/Engine.h"
#include "engine/Time.h"

namespace {

struct Waiting {
  std::function<bool()> ready;
  CancellationToken token;
  IPromise<> promise;
};

// The engine's parts are the main thread's, so these stand apart and are emptied with each engine.
std::mutex lock;
std::vector<Waiting> waits;
std::atomic<double> now = 0;  // seconds

std::vector<Waiting> TakeWaits() {
  std::lock_guard guard(lock);
  return std::exchange(waits, {});
}

// What is ready counts before what is cancelled: an answer that came while the window was hidden is not late.
void Look() {
  now = Time::Real();
  for (Waiting& wait : TakeWaits()) {
    Guard("a wait for the backend", [&] {
      if (wait.ready()) return wait.promise->Resolve();
      if (wait.token.IsCancellationRequested()) return wait.promise->Fail(OperationCanceledException());
      std::lock_guard guard(lock);
      waits.push_back(std::move(wait));
    });
  }
}

const EnginePart part([](Engine& engine) {
  now = 0;
  TakeWaits();
  engine.On(Engine::Phase::INPUT, "waits for the backend", Look);
  engine.On(Engine::Phase::SHUTDOWN, "waits for the backend", [] { TakeWaits(); });
});

// A stepped clock adds up sixtieths, which miss a whole time by a hair.
double Due(int milliseconds) { return now + milliseconds / 1000.0 - 1e-6; }

}  // namespace

struct CancellationToken::State {
  std::atomic<bool> canceled = false;
  double deadline = std::numeric_limits<double>::infinity();
  CancellationToken also;
};

CancellationToken CancellationToken::New() {
  CancellationToken token;
  token.state = std::make_shared<State>();
  return token;
}

CancellationToken CancellationToken::After(int milliseconds, CancellationToken also) {
  CancellationToken token = New();
  token.state->deadline = Due(milliseconds);
  token.state->also = std::move(also);
  return token;
}

void CancellationToken::Cancel() const {
  if (state) state->canceled = true;
}

bool CancellationToken::IsCancellationRequested() const {
  return state && (state->canceled || now >= state->deadline || state->also.IsCancellationRequested());
}

void CancellationToken::ThrowIfCancellationRequested() const {
  if (IsCancellationRequested()) throw OperationCanceledException();
}

IPromise<> When(std::function<bool()> ready, CancellationToken token) {
  auto promise = NewPromise<>();
  std::lock_guard guard(lock);
  waits.push_back({std::move(ready), std::move(token), promise});
  return promise;
}

IPromise<> Delay(int milliseconds, CancellationToken token) {
  if (milliseconds < 1) return Promise<>::Resolved();
  return When([due = Due(milliseconds), token] { return now >= due && !token.IsCancellationRequested(); },
              token);
}

IPromise<> OnMainThread() {
  return Engine::Running() && Engine::Get().OnMainThread() ? Promise<>::Resolved()
                                                           : When([] { return true; });
}
