#include "engine/Log.h"

#include <cstdio>
#include <mutex>

namespace {
std::mutex lock;
LogSink& Sink() {
  static LogSink& sink = *new LogSink;
  return sink;
}
}  // namespace

void SetLogSink(LogSink sink) {
  std::lock_guard guard(lock);
  Sink() = std::move(sink);
}

void Log(Severity severity, std::string_view text) {
  LogSink sink;
  {
    std::lock_guard guard(lock);
    sink = Sink();
  }
  if (sink) return sink(severity, text);
  constexpr const char* names[] = {"error", "warning", "note"};
  std::fprintf(stderr, "%s: %.*s\n", names[int(severity)], int(text.size()), text.data());
}
