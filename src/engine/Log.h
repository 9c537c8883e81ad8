// Where the engine reports what went wrong. The game hands in its own sink at start-up; until then
// lines go to stderr.
#pragma once

#include <fmt/core.h>

#include <functional>
#include <string>
#include <string_view>

enum class Severity { ERROR, WARNING, INFO };

using LogSink = std::function<void(Severity, std::string_view text)>;
void SetLogSink(LogSink sink);  // an empty sink: back to stderr
void Log(Severity severity, std::string_view text);

template <class... A>
void LogError(fmt::format_string<A...> format, A&&... args) {
  Log(Severity::ERROR, fmt::format(format, std::forward<A>(args)...));
}
template <class... A>
void LogWarning(fmt::format_string<A...> format, A&&... args) {
  Log(Severity::WARNING, fmt::format(format, std::forward<A>(args)...));
}
template <class... A>
void LogInfo(fmt::format_string<A...> format, A&&... args) {
  Log(Severity::INFO, fmt::format(format, std::forward<A>(args)...));
}

// Runs one callback; what it throws is logged with the place named and goes no further.
template <class F>
void Guard(std::string_view place, F&& callback) noexcept {
  try {
    callback();
  } catch (const std::exception& e) {
    LogError("{}: {}", place, e.what());
  } catch (...) {
    LogError("{}: an unknown exception", place);
  }
}
