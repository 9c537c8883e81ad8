// The library's older stream, without a storage: samples an event, enriches it and gives it to a dispatcher.
// Every event needs a definition.
#pragma once

#include "eventstream/EventsConfiguration.h"
#include "eventstream/spare/BufferingEventDispatcher.h"

namespace eventstream {

// A step that may change or replace an event. It can't drop one, as it has to return an event.
class IEventInterceptor {
 public:
  virtual ~IEventInterceptor() = default;
  virtual Event Process(Event event) = 0;
};

class EventStream final : public IEventStream {
 public:
  EventStream(std::shared_ptr<IAmbientContext> context, std::shared_ptr<IEventDispatcher> dispatcher,
              std::shared_ptr<EventStreamSettings> settings,
              std::shared_ptr<EventsConfiguration> configuration)
      : _context(std::move(context)),
        _dispatcher(std::move(dispatcher)),
        _settings(std::move(settings)),
        _configuration(std::move(configuration)) {}

  // Runs wholly on the caller's thread, up to the dispatcher. Sampling comes before the
  // interceptors and the enrichment, so an event that is sampled out costs neither.
  void SendAsync(Event event) override {
    if (!_settings->IsEnabled) return;
    const EventDefinition& definition = _configuration->Known(event.Name);
    if (_settings->IsSamplingEnabled && !definition.Samples(*_context)) return;
    if (BeforeEnrichInterceptor) event = BeforeEnrichInterceptor->Process(std::move(event));
    // Looked up again and not taken from definition: the interceptor may have returned an event
    // with another name.
    event = _configuration->Known(event.Name).Enrich(event, *_context);
    if (BeforeDispatchInterceptor) event = BeforeDispatchInterceptor->Process(std::move(event));
    _dispatcher->Dispatch(std::move(event));
  }
  void Flush() override { _dispatcher->Flush(); }

  // Null means that the step is left out. The first sees the event before enrichment, the second
  // as it will be dispatched. Set them before other threads send, because SendAsync reads them
  // without a lock.
  std::shared_ptr<IEventInterceptor> BeforeEnrichInterceptor, BeforeDispatchInterceptor;

 private:
  const std::shared_ptr<IAmbientContext> _context;
  const std::shared_ptr<IEventDispatcher> _dispatcher;
  const std::shared_ptr<EventStreamSettings> _settings;
  const std::shared_ptr<EventsConfiguration> _configuration;
};

}  // namespace eventstream
