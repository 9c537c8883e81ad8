// What every class pays for its services, messages and promises.
#include <benchmark/benchmark.h>

#include "framework/MessageHub.h"
#include "framework/Promise.h"
#include "framework/ServiceLocator.h"

namespace {

struct Listener : Tracked {
  int heard = 0;
  void OnNumber(const int& n) { heard += n; }
};

// After the first use: a pointer read and a test.
void LazyService(benchmark::State& state) {
  ContainerBuilder builder;
  builder.Register<Listener>().SingleInstance();
  ServiceLocator::state.container = builder.Build();
  LazySLV<Listener> service;
  for (auto _ : state) {
    benchmark::DoNotOptimize(service);
    service->heard++;
  }
  ServiceLocator::state = {};
}
BENCHMARK(LazyService);

void PlainPointer(benchmark::State& state) {
  auto service = std::make_unique<Listener>();
  for (auto _ : state) {
    benchmark::DoNotOptimize(service);
    service->heard++;
  }
}
BENCHMARK(PlainPointer);

struct Tick final : MessageBase {
  using MessageBase::MessageBase;
};

// Promised: under 1 µs.
void MessageToTenSubscribers(benchmark::State& state) {
  MessageHub hub;
  std::vector<Listener> listeners(10);
  for (auto& l : listeners) hub.Subscribe<Tick>(l, [&l](const Tick&) { l.heard++; });
  for (auto _ : state) hub.SendMessage(Tick(listeners[0]));
}
BENCHMARK(MessageToTenSubscribers);

// Promised: under 1 µs. Making the promise and adding the handlers is timed beside it.
void SettlePromiseWithThreeHandlers(benchmark::State& state) {
  Listener me;
  constexpr int Many = 1000;
  std::vector<IPromise<int>> promises(Many);
  while (state.KeepRunningBatch(Many)) {
    state.PauseTiming();
    for (auto& promise : promises) {
      promise = NewPromise<int>();
      promise->Then(me, &Listener::OnNumber)->Catch(me, [] {})->Finally(me, [&] { me.heard++; });
    }
    state.ResumeTiming();
    for (auto& promise : promises) promise->Resolve(1);
  }
}
BENCHMARK(SettlePromiseWithThreeHandlers);

void MakePromiseAddThreeHandlersSettle(benchmark::State& state) {
  Listener me;
  for (auto _ : state) {
    auto promise = NewPromise<int>();
    promise->Then(me, &Listener::OnNumber)->Catch(me, [] {})->Finally(me, [&] { me.heard++; });
    promise->Resolve(1);
  }
}
BENCHMARK(MakePromiseAddThreeHandlersSettle);

}  // namespace
