// Where the client libraries' lines leave for: what a log target gets, and the one that writes them to
// HybridDebug.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/Time.h"
#include "framework/Exception.h"

enum class LogLevel { Trace, Debug, Info, Warn, Error, Fatal };

// One line of a library.
struct Entry {
  LogLevel Level = LogLevel::Info;
  std::string Tag, Message;
  std::int64_t Category = 0;
  DateTime TimeStamp;  // local
  ExceptionPtr Exception;
};

class IFormatter {
 public:
  virtual ~IFormatter() = default;
  virtual std::string Format(const Entry& entry) const = 0;
};

class Target {
 public:
  virtual ~Target() = default;
  std::shared_ptr<IFormatter> Formatter;  // its own; none: the one it is given
  virtual void Write(const Entry& entry, const IFormatter& formatter) {
    Write(Formatter ? Formatter->Format(entry) : formatter.Format(entry));
  }
  virtual void Write(const std::string& content) = 0;
};

class HybridLogTarget final : public Target {
 public:
  void Write(const Entry& entry, const IFormatter& formatter) override;
  void Write(const std::string& content) override;  // needs a level: throws NotImplementedException
};
