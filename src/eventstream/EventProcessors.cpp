/*
 * Decides whether an event goes on, and with which fields. The composite moves the event from step
 * to step, each getting what the one before returned. A stop is reported in the result, while an
 * unknown event or a contradicted field is thrown.
 */
#include "eventstream/EventProcessors.h"

#include "eventstream/UserProviders.h"

namespace eventstream {

EventProcessorResult CompositeEventProcessor::Process(Event event) const {
  // Starts with the event itself, so an empty chain returns it unchanged.
  EventProcessorResult result{false, std::move(event)};
  for (auto& processor : _processors) {
    result = processor->Process(std::move(result.Event));
    if (result.StopProcessing) break;
  }
  return result;
}

EventProcessorResult EligibilityFilter::Process(Event event) const {
  // Braces evaluate from left to right, so the check reads the event before it is moved away.
  return {!IsEligibleForBeingSent(event), std::move(event)};
}

bool EligibilityFilter::IsEligibleForBeingSent(const Event& event) const {
  if (!_configuration || !_settings) return true;
  if (!_settings->IsEnabled) return false;
  if (!_settings->IsSamplingEnabled) return true;
  // Throws for an unknown name, even when there is no context. With Percent 25 a user seed of 1017
  // passes, as 17 is below 25, while 1025 does not.
  const EventDefinition& definition = _configuration->Known(event.Name);
  return !_context || definition.Samples(*_context);
}

EnrichEventProcessor::EnrichEventProcessor(std::shared_ptr<IAmbientContext> context,
                                           std::shared_ptr<EventsConfiguration> configuration)
    : _context(std::move(context)), _configuration(std::move(configuration)) {
  if (!_context) throw ArgumentNullException("context");
  if (!_configuration) throw ArgumentNullException("configuration");
}

EventProcessorResult EnrichEventProcessor::Process(Event event) const {
  constexpr std::string_view advice =
      ". It is forbidden to change the values of the fields set from the configuration or ambient context!";
  return {false, _configuration->AllEvents.at(event.Name).Enrich(event, *_context, advice)};
}

EventNameEventProcessor::EventNameEventProcessor(std::string nameOfNameField)
    : _nameOfNameField(std::move(nameOfNameField)) {
  // The container leaves this step out only for an empty name, so one of mere spaces fails here.
  if (StringExtensions::IsBlank(_nameOfNameField))
    throw ArgumentException("nameOfNameField", "Value cannot be null or whitespace.");
}

EventProcessorResult EventNameEventProcessor::Process(Event event) const {
  if (!event.Fields.Has(_nameOfNameField)) event.Fields.Set(_nameOfNameField, event.Name);
  return {false, std::move(event)};
}

FuncEventProcessor::FuncEventProcessor(std::function<Event(Event)> func) : _func(std::move(func)) {
  if (!_func) throw ArgumentNullException("func");
}

}  // namespace eventstream
