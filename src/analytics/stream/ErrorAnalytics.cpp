/*
 * Captures errors on whichever thread logs them and sends them from the main thread. Notify and
 * NotifyError turn a line or an exception into a ParsedException, and Handle stamps it and queues
 * it under the lock. SendDue takes the queues over once a frame and passes each error to the
 * stream. Init must come first, as nothing is captured before it.
 */
#include "analytics/stream/ErrorAnalytics.h"

#include "analytics/stream/Information.h"
#include "engine/Device.h"
#include "engine/Hardware.h"
#include "engine/Time.h"
#include "eventstream/EventsBatch.h"
#include "framework/HybridDebug.h"

namespace {

constexpr int ErrorLevel = 3;  // as the system's log counts; nothing milder is captured

// Looks for the texts anywhere in the message, so a place name in front doesn't let them through.
bool Ignored(const std::string& message) {
  constexpr std::string_view shader =
      "The number of vertex shader storage blocks (1) is greater than the maximum number allowed (0)";
  return message.find(shader) != message.npos || message.find(ErrorAnalytics::SendFailedLine) != message.npos;
}

std::string Trimmed(std::string text) {
  constexpr const char* blanks = " \t\r\n";
  text.erase(text.find_last_not_of(blanks) + 1);
  return text.erase(0, text.find_first_not_of(blanks));
}

// Guard logs "place: text" from within its catch block, so what a callback threw can still be had here.
ExceptionPtr ExceptionBehind(const std::string& line) {
  if (!std::current_exception()) return {};
  const ExceptionPtr caught = ExceptionPtr::Current();
  return line.ends_with(": " + caught->Message()) ? caught : ExceptionPtr();
}

JsonValue OrNull(const std::string& text) { return text.empty() ? JsonValue() : JsonValue(text); }

// Runs when the event is built, not when the error is captured, so crumbs left in between are
// included.
JsonValue Breadcrumbs() {
  JsonValue history = JsonValue::Array();
  for (auto& crumb : HybridDebug::GetHistory()) {
    const eventstream::Moment moment(std::chrono::milliseconds(crumb.DateTime()));
    history.Add(JsonValue::Object(
        {{"DateTime", eventstream::IsoText(moment)}, {"Key", crumb.Key()}, {"Data", crumb.Data()}}));
  }
  return history;
}

}  // namespace

ErrorAnalytics& ErrorAnalytics::Get() {
  static ErrorAnalytics& one = *new ErrorAnalytics;  // threads may log while the process ends
  return one;
}

// ---- Capturing

ParsedException ErrorAnalytics::ParseExceptionLog(const std::string& exceptionLog, DebugLogType type) {
  const std::string line = exceptionLog.substr(0, exceptionLog.find('\n'));
  // The search starts at 1, so a leading colon doesn't yield an empty class. "IOError: disk full"
  // gives class "IOError" and message "disk full"; later lines are cut off. Without a colon the
  // whole text is kept.
  const auto colon = line.find(':', 1);
  if (colon == line.npos)
    return {.errorClass = std::string(EnumName(type)), .errorMessage = exceptionLog, .type = type};
  return {.errorClass = line.substr(0, colon), .errorMessage = Trimmed(line.substr(colon + 1)), .type = type};
}

void ErrorAnalytics::Notify(DebugLogType type, const std::string& message) {
  if (!DeviceDebug::ShouldLogToServer(type)) return;
  // With the exception at hand the class is its real type, not the text before the colon.
  // NotifyError does its own check for ignored texts.
  if (auto exception = ExceptionBehind(message)) return NotifyError(message, *exception);
  if (!Ignored(message)) Handle(ParseExceptionLog(message, type));
}

void ErrorAnalytics::NotifyError(const std::string& message, const std::exception& exception) {
  const auto* ours = dynamic_cast<const Exception*>(&exception);
  ParsedException error{.errorClass = ours ? ours->TypeName() : TypeNameOf(exception),
                        .errorMessage = message.empty() ? exception.what() : message,
                        .type = DebugLogType::Exception};
  if (!Ignored(error.errorMessage)) Handle(std::move(error));
}

void ErrorAnalytics::Handle(ParsedException error) {
  std::lock_guard guard(lock);
  if (!capturing) return;
  // The trace has to be taken here, on the thread that reports, since sending happens later on
  // another stack.
  error.stackTrace = StackTrace::Here();
  error.timestamp = Calendar::UtcMilliseconds();
  // Waits without a uuid until there is a stream; SendDue then takes these one by one.
  if (!_stream) return _exceptionsToReport.push_back(std::move(error));
  error.uuid = eventstream::NewGuid();
  std::erase(error.uuid, '-');
  due.push_back(std::move(error));
}

// ---- Sending

void ErrorAnalytics::Init() {
  std::lock_guard guard(lock);
  capturing = true;
  // Whatever an earlier stretch of capturing left unsent is dropped.
  _exceptionsToReport.clear();
  due.clear();
}

void ErrorAnalytics::SetStream(std::shared_ptr<eventstream::IEventStream> stream) {
  std::lock_guard guard(lock);
  _stream = std::move(stream);
}

void ErrorAnalytics::ForgetStream(const eventstream::IEventStream& ending) {
  std::lock_guard guard(lock);
  // Only the stream in use can detach itself. One that ends late, after another was set, changes
  // nothing.
  if (_stream.get() != &ending) return;
  _stream.reset();
  capturing = false;
}

void ErrorAnalytics::SendDue(const std::string& userId) {
  std::unique_lock guard(lock);
  const auto stream = _stream;
  if (!stream) return;
  std::vector<ParsedException> errors = std::exchange(due, {});
  // With three early errors and two due, this frame sends three events and the next two frames one
  // each, the early one first.
  if (!_exceptionsToReport.empty()) {
    errors.insert(errors.begin(), std::move(_exceptionsToReport.front()));
    _exceptionsToReport.pop_front();
  }
  // Sending may log, and an error logged here comes back into Handle, which takes this same lock;
  // holding it would deadlock.
  guard.unlock();
  for (auto& error : errors) {
    // Caught for each error, so that one failure doesn't cost the rest.
    try {
      stream->SendAsync({"error", FieldsOf(error, userId)});
    } catch (const std::exception& failure) {  // as a plain line, or it would be captured in turn
      HybridDebug::Log(DebugLogType::Log, "COULD NOT LOG ERROR TO THE ANALYTICS BACKEND: {}", failure.what());
    }
  }
}

JsonValue ErrorAnalytics::FieldsOf(const ParsedException& error, const std::string& userId) {
  return JsonValue::Object({{"eventName", "error"},
                            {"uuid", OrNull(error.uuid)},
                            {"errorClass", error.errorClass},
                            {"errorMessage", error.errorMessage},
                            {"rawStackTrace", error.stackTrace.Text()},
                            {"level", ErrorLevel},
                            {"device_user_id", OrNull(userId)},
                            {"history", Breadcrumbs()},
                            {"device", Information::GetDevice()},
                            {"platform", Device::Platform()},
                            {"clientVersion", Device::AppVersion()},
                            {"ts", std::to_string(error.timestamp)}});
}
