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

// While it lives, each line that this thread logs begins with the place: "UI/Tip.xml:3: there is no sprite
// …". An empty place inside another leaves lines as they are.
class LogPlace {
 public:
  explicit LogPlace(std::string place);
  ~LogPlace();
  LogPlace(const LogPlace&) = delete;
  bool Spoken() const { return lines > 0; }  // something was logged meanwhile

 private:
  friend void Log(Severity, std::string_view);
  std::string place;
  int lines = 0;
  LogPlace* outer;
};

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
