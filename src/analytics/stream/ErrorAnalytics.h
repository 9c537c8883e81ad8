// Turns every error that HybridDebug hears of, on any thread, into an "error" event of the stream, with the
// device and the last breadcrumbs. They are sent in the next frame, whatever the server's flag says; those
// from before there was a stream one a frame. There is one for the whole process.
#pragma once

#include "analytics/stream/StackTrace.h"
#include "framework/IErrorTracker.h"

class JsonValue;
namespace eventstream {
class IEventStream;
}

struct ParsedException {
  std::string errorClass, errorMessage;
  StackTrace stackTrace;
  std::string uuid;  // none for what was captured before there was a stream
  DebugLogType type = DebugLogType::Error;
  std::int64_t timestamp = 0;  // UTC, milliseconds
};

class ErrorAnalytics final : public IErrorTracker {
 public:
  // Never becomes an event: it would have to take the way that has just failed.
  static inline const std::string SendFailedLine = "Could not send event stream batch";

  static ErrorAnalytics& Get();
  // "Class: message"; without a colon in its first line the class is the type's name.
  static ParsedException ParseExceptionLog(const std::string& exceptionLog, DebugLogType type);

  void Notify(DebugLogType type, const std::string& message) override;
  void NotifyError(const std::string& message, const std::exception& exception) override;

  // ---- Main thread
  void Init();  // captures from now on
  void SetStream(std::shared_ptr<eventstream::IEventStream> stream);
  void ForgetStream(const eventstream::IEventStream& ending);  // and captures no more
  void SendDue(const std::string& userId);                     // at the start of each frame

 private:
  void Handle(ParsedException error);
  static JsonValue FieldsOf(const ParsedException& error, const std::string& userId);

  std::mutex lock;
  bool capturing = false;
  std::shared_ptr<eventstream::IEventStream> _stream;
  std::deque<ParsedException> _exceptionsToReport;  // from before the stream
  std::vector<ParsedException> due;
};
