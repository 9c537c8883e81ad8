/*
 * Builds one log line from an entry: time, level, thread, tag, optional category, message and
 * exception. Format picks where to build it, a string of its own or a borrowed builder for very
 * long lines, and Build appends the parts in order. Exception text may first pass through
 * CleanStackTrace.
 */
#include "framework/logging/LineFormatter.h"

#include <unistd.h>

#include <algorithm>

#include "framework/logging/FixedStringBuilderPool.h"

std::string LineFormatter::Format(const Entry& entry) const {
  constexpr std::size_t Frame = 24, LongestUsual = 102'400;  // letters
  const std::size_t length = Frame + entry.Tag.size() + entry.Message.size();
  if (length <= LongestUsual) {
    std::string line;
    // Without category and exception the fixed parts take 23 letters and the ending at most 2, so
    // Frame + 1 fits exactly; longer lines let the string grow.
    line.reserve(length + 1);
    Build(line, entry);
    return line;
  }
  struct Loan {
    ~Loan() { FixedStringBuilderPool::Return(slot); }
    int slot = 0;
  } loan;
  std::string& builder = FixedStringBuilderPool::Get(loan.slot);
  Build(builder, entry);
  // Copied into the result before loan gives the builder back, and it is given back even if Build
  // throws.
  return builder;
}

void LineFormatter::Build(std::string& line, const Entry& entry) const {
  // Indexed by the number of the level, as Endings is by that of the line ending; both must keep
  // their order.
  constexpr std::string_view Levels[] = {"TRACE", "DEBUG", "INFO ", "WARN ", "ERROR", "FATAL"};
  constexpr std::string_view Endings[] = {"", "\r", "\n", "\r\n"};
  const DateTime& t = entry.TimeStamp;
  // The seconds get a colon too, so a line begins like "07:15:02:031|WARN |".
  for (int part : {t.hour, t.minute, t.second}) AppendDigitsFast(line, part, 2).append(":");
  AppendDigitsFast(line, t.millisecond, 3).append("|").append(Levels[int(entry.Level)]).append("|");
  AppendDigitsFast(line, gettid(), 2, ' ').append("|").append(entry.Tag).append("|");
  if (_categoryFormatter) line.append(_categoryFormatter->GetString(entry.Category)).append("|");
  line.append(entry.Message);
  if (entry.Exception) {
    const std::string text = entry.Exception->ToString();
    line.append(" --> ").append(_doAsyncExceptionCleanup ? CleanStackTrace(text) : text);
  }
  line.append(Endings[int(_lineEnding)]);
}

// Lays down the fill, then writes digits over it from the right. With width 3, 5 gives "005" and
// 1234 keeps its last digits, "234"; zero still shows one digit.
std::string& LineFormatter::AppendDigitsFast(std::string& line, unsigned value, std::size_t width,
                                             char fill) {
  line.append(width, fill);
  for (std::size_t place = 1; place <= width && (value > 0 || place == 1); place++, value /= 10)
    line[line.size() - place] = char('0' + value % 10);
  return line;
}

std::string LineFormatter::CleanStackTrace(std::string_view text) {
  constexpr std::string_view Machinery[] = {"coroutine_handle<", "rethrow_exception", "__cxa_rethrow"};
  std::string clean;
  while (!text.empty()) {
    // Takes the line with its break; the last one may have none, and then the cap at size - 1
    // takes all that is left.
    const std::string_view line = text.substr(0, std::min(text.find('\n'), text.size() - 1) + 1);
    text.remove_prefix(line.size());
    // A line of nothing but blanks has no first letter, and the min keeps substr within range.
    // Lines that don't start with "at " are kept, even if they name the machinery.
    const bool frame = line.substr(std::min(line.find_first_not_of(" \t"), line.size())).starts_with("at ");
    if (!frame || std::ranges::none_of(Machinery, [&](auto name) { return line.find(name) != line.npos; }))
      clean += line;
  }
  for (std::string_view nowhere : {"in <filename unknown>:0", "(<unknown>:1)"})
    for (std::size_t at = 0; (at = clean.find(nowhere, at)) != clean.npos;) clean.erase(at, nowhere.size());
  return clean;
}
