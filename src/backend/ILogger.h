// Where the client libraries write their lines; the game says what becomes of them. Any thread.
#pragma once

#include <functional>

#include "framework/LogTarget.h"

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
