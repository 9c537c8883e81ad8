// Turns an entry of the logging library into one line: "09:05:03:007|ERROR| 7|Tag|message --> exception".
#pragma once

#include "framework/logging/LogTarget.h"

enum class LineEnding { None, CR, LF, CRLF };

class ICategoryFormatter {
 public:
  virtual ~ICategoryFormatter() = default;
  virtual std::string GetString(std::int64_t category) const = 0;
};

class LineFormatter final : public IFormatter {
 public:
  explicit LineFormatter(std::shared_ptr<ICategoryFormatter> categoryFormatter = nullptr,
                         bool doAsyncExceptionCleanup = true, LineEnding lineEnding = LineEnding::CRLF)
      : _categoryFormatter(std::move(categoryFormatter)),
        _doAsyncExceptionCleanup(doAsyncExceptionCleanup),
        _lineEnding(lineEnding) {}
  std::string Format(const Entry& entry) const override;

  // Without the frames of the coroutines' machinery and of throwing again, and without the places that stand
  // for none.
  static std::string CleanStackTrace(std::string_view text);
  // The lowest digits of the value, to the right of a field of exactly that width.
  static std::string& AppendDigitsFast(std::string& line, unsigned value, std::size_t width, char fill = '0');

 private:
  void Build(std::string& line, const Entry& entry) const;

  std::shared_ptr<ICategoryFormatter> _categoryFormatter;
  bool _doAsyncExceptionCleanup;
  LineEnding _lineEnding;
};

class NullFormatter final : public IFormatter {
 public:
  std::string Format(const Entry&) const override { return {}; }
};
