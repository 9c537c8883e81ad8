// The steps that an event passes on its sender's thread before it is queued. Each may change or stop it;
// what one throws reaches the sender.
#pragma once

#include "eventstream/EventsConfiguration.h"

namespace eventstream {

struct EventProcessorResult {
  bool StopProcessing = false;
  eventstream::Event Event;
};

class IEventProcessor {
 public:
  virtual ~IEventProcessor() = default;
  virtual EventProcessorResult Process(Event event) const = 0;
};

// One after the other, until one stops the event.
class CompositeEventProcessor final : public IEventProcessor {
 public:
  explicit CompositeEventProcessor(std::vector<std::shared_ptr<IEventProcessor>> processors)
      : _processors(std::move(processors)) {}
  EventProcessorResult Process(Event event) const override;

 private:
  std::vector<std::shared_ptr<IEventProcessor>> _processors;
};

// Stops events while the stream is switched off, and for users outside an event's sample. Any part may be
// none.
class EligibilityFilter final : public IEventProcessor {
 public:
  EligibilityFilter(std::shared_ptr<IAmbientContext> context, std::shared_ptr<EventStreamSettings> settings,
                    std::shared_ptr<EventsConfiguration> configuration)
      : _context(std::move(context)),
        _settings(std::move(settings)),
        _configuration(std::move(configuration)) {}
  EventProcessorResult Process(Event event) const override;

 private:
  bool IsEligibleForBeingSent(const Event& event) const;

  std::shared_ptr<IAmbientContext> _context;
  std::shared_ptr<EventStreamSettings> _settings;
  std::shared_ptr<EventsConfiguration> _configuration;
};

// Adds the fields of the event's definition; std::out_of_range for an event without one.
class EnrichEventProcessor final : public IEventProcessor {
 public:
  EnrichEventProcessor(std::shared_ptr<IAmbientContext> context,
                       std::shared_ptr<EventsConfiguration> configuration);
  EventProcessorResult Process(Event event) const override;

 private:
  std::shared_ptr<IAmbientContext> _context;
  std::shared_ptr<EventsConfiguration> _configuration;
};

// Only fields go over the wire, so the name becomes one, unless the event has that field.
class EventNameEventProcessor final : public IEventProcessor {
 public:
  explicit EventNameEventProcessor(std::string nameOfNameField);
  EventProcessorResult Process(Event event) const override;

 private:
  std::string _nameOfNameField;
};

class FuncEventProcessor final : public IEventProcessor {
 public:
  explicit FuncEventProcessor(std::function<Event(Event)> func);
  EventProcessorResult Process(Event event) const override { return {false, _func(std::move(event))}; }

 private:
  std::function<Event(Event)> _func;
};

}  // namespace eventstream
