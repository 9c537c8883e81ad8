#include "engine/Log.h"

#include <cstdio>
#include <mutex>

namespace {
std::mutex lock;
LogSink& Sink() {
  static LogSink& sink = *new LogSink;
  return sink;
}
thread_local LogPlace* innermost = nullptr;
}  // namespace

LogPlace::LogPlace(std::string place) : place(std::move(place)), outer(innermost) { innermost = this; }
LogPlace::~LogPlace() { innermost = outer; }

void SetLogSink(LogSink sink) {
  std::lock_guard guard(lock);
  Sink() = std::move(sink);
}

void Log(Severity severity, std::string_view text) {
  std::string placed;
  for (LogPlace* p = innermost; p; p = p->outer) p->lines++;
  if (innermost && !innermost->place.empty()) {
    placed = fmt::format("{}: {}", innermost->place, text);
    text = placed;
  }
  LogSink sink;
  {
    std::lock_guard guard(lock);
    sink = Sink();
  }
  if (sink) return sink(severity, text);
  constexpr const char* names[] = {"error", "warning", "note"};
  std::fprintf(stderr, "%s: %.*s\n", names[int(severity)], int(text.size()), text.data());
}
