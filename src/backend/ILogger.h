// Where the client libraries write their lines; the game says what becomes of them. Any thread.
#pragma once

#include <functional>

#include "framework/LogManager.h"

class ILogger {
 public:
  virtual ~ILogger() = default;
  virtual void Log(LogLevel level, const std::string& message) = 0;
};

class LoggerDecorator final : public ILogger {
 public:
  using Action = std::function<void(LogLevel, const std::string&)>;
  explicit LoggerDecorator(Action logAction) : logAction(std::move(logAction)) {}
  void Log(LogLevel level, const std::string& message) override { logAction(level, message); }

 private:
  Action logAction;
};

// To the targets of the logging library.
class XLogAdapter final : public ILogger {
 public:
  void Log(LogLevel level, const std::string& message) override { logger.Log(level, message); }

 private:
  const Logger logger = LogManager::Default().GetLogger("XLogAdapter");
};
