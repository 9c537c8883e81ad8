#include "framework/LineFormatter.h"

#include <fmt/format.h>
#include <unistd.h>

#include <algorithm>

std::string LineFormatter::Format(const Entry& entry) const {
  constexpr std::string_view Levels[] = {"TRACE", "DEBUG", "INFO ", "WARN ", "ERROR", "FATAL"};
  constexpr std::string_view Endings[] = {"", "\r", "\n", "\r\n"};
  const DateTime& t = entry.TimeStamp;
  const int thread = gettid();

  fmt::memory_buffer line;  // on the stack, unless the line is long
  auto out = std::back_inserter(line);
  fmt::format_to(out, "{:02}:{:02}:{:02}:{:03}|{}|{}{}|{}|", t.hour, t.minute, t.second, t.millisecond,
                 Levels[int(entry.Level)], thread < 10 ? ' ' : char('0' + thread / 10 % 10), thread % 10,
                 entry.Tag);
  if (_categoryFormatter) fmt::format_to(out, "{}|", _categoryFormatter->GetString(entry.Category));
  line.append(entry.Message);
  if (entry.Exception) {
    const std::string text = entry.Exception->ToString();
    fmt::format_to(out, " --> {}", _doAsyncExceptionCleanup ? CleanStackTrace(text) : text);
  }
  line.append(Endings[int(_lineEnding)]);
  return fmt::to_string(line);
}

std::string LineFormatter::CleanStackTrace(std::string_view text) {
  constexpr std::string_view Machinery[] = {"coroutine_handle<", "rethrow_exception", "__cxa_rethrow"};
  std::string clean;
  while (!text.empty()) {
    const std::string_view line = text.substr(0, std::min(text.find('\n'), text.size() - 1) + 1);
    text.remove_prefix(line.size());
    const bool frame = line.substr(std::min(line.find_first_not_of(" \t"), line.size())).starts_with("at ");
    if (!frame || std::ranges::none_of(Machinery, [&](auto name) { return line.find(name) != line.npos; }))
      clean += line;
  }
  for (std::string_view nowhere : {"in <filename unknown>:0", "(<unknown>:1)"})
    for (std::size_t at = 0; (at = clean.find(nowhere, at)) != clean.npos;) clean.erase(at, nowhere.size());
  return clean;
}
