/*
 * Holds the current logger for the whole process and lets it be replaced while other threads are
 * logging. Start sets the file, installs a logger with the tracker and sends the engine's log
 * lines to it. Without a Start, Debugger makes a logger with no tracker at first use.
 */
#include "framework/HybridDebug.h"

#include <atomic>

#include "engine/Log.h"
#include "framework/logging/DebugConsole.h"

namespace {
std::atomic<IDebug*> current{nullptr};

IDebug* Replace(std::unique_ptr<IDebug> next) {
  IDebug* fresh = next.release();
  // The one before may still be in use on another thread. There are as many as there were starts.
  static std::vector<std::unique_ptr<IDebug>>& all = *new std::vector<std::unique_ptr<IDebug>>;
  static std::mutex lock;
  std::lock_guard guard(lock);
  all.emplace_back(fresh);
  // The release pairs with the acquire in Debugger, so a thread that sees the pointer also sees
  // the finished logger.
  current.store(fresh, std::memory_order_release);
  return fresh;
}
}  // namespace

IDebug& HybridDebug::Debugger() {
  if (IDebug* debug = current.load(std::memory_order_acquire)) return *debug;
  static IDebug* first = Replace(std::make_unique<DeviceDebug>(Capacity));
  // Read again, since another thread may have put in a newer logger meanwhile.
  IDebug* debug = current.load(std::memory_order_acquire);
  return debug ? *debug : *first;
}

void HybridDebug::Start(HybridDebugOptions options) {
  DebugConsole::SetFile(options.logFile);
  Replace(std::make_unique<DeviceDebug>(Capacity, options.tracker));
  // Set after the file and the logger, so lines from the engine find both in place. The table
  // inside is indexed by Severity and must keep its order.
  SetLogSink([](Severity severity, std::string_view text) {
    constexpr DebugLogType types[] = {DebugLogType::Error, DebugLogType::Warning, DebugLogType::Log};
    Log(types[int(severity)], std::string(text));
  });
}

// Writes straight to the console, whatever types are switched on. The text ends in a line break,
// so a blank line closes the output.
void HybridDebug::PrintReports() {
  std::string text = Debugger().GetReports();
  for (std::size_t from = 0; from != text.npos;) {
    std::size_t end = text.find('\n', from);
    DebugConsole::Write(DebugLogType::Log, std::string_view(text).substr(from, end - from));
    from = end == text.npos ? text.npos : end + 1;
  }
}
