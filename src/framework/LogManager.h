// The logging library of the client libraries: tagged loggers, six levels, and targets that each take a range
// of them. A configuration is filled once, before its use; from then on any thread may log.
//   LogManager::Default().GetLogger("Bonus").Log(LogLevel::Warn, "no answer");
#pragma once

#include <array>
#include <limits>
#include <vector>

#include "framework/logging/LogTarget.h"

// Categories are bits; all but the top one are on.
struct LogCategoryRegistrar {
  std::int64_t Mask = std::numeric_limits<std::int64_t>::max();
  bool IsEnabled(std::int64_t mask) const { return (mask & ~Mask) == 0; }
};

struct TargetConfig {
  LogLevel MinLevel, MaxLevel;
  std::shared_ptr<::Target> Target;
  bool SupportsLevel(LogLevel level) const { return MinLevel <= level && level <= MaxLevel; }
};

class LogConfig {
 public:
  explicit LogConfig(std::shared_ptr<IFormatter> formatter, LogCategoryRegistrar categoryRegistry = {})
      : Formatter(std::move(formatter)), CategoryRegistrar(categoryRegistry) {}

  void AddTarget(LogLevel minLevel, LogLevel maxLevel, std::shared_ptr<Target> target);  // switches them on
  bool IsLogEnabled(LogLevel level) const { return _levels.at(std::size_t(level)); }
  bool IsLogEnabled(LogLevel level, std::int64_t category) const {
    return IsEnabled && IsLogEnabled(level) && CategoryRegistrar.IsEnabled(category);
  }

  std::shared_ptr<IFormatter> Formatter;
  LogCategoryRegistrar CategoryRegistrar;
  std::vector<TargetConfig> TargetConfigs;
  bool IsEnabled = true;

 private:
  std::array<bool, 6> _levels{};
};

// Stays with the configuration that it was made with.
class Logger {
 public:
  Logger(std::string tag, std::shared_ptr<const LogConfig> config, std::int64_t defaultCategory = 0)
      : Tag(std::move(tag)), config(std::move(config)), category(defaultCategory) {}

  void Log(LogLevel level, std::string_view message, const ExceptionPtr& exception = {}) const;
  void Info(std::string_view message, const ExceptionPtr& exception = {}) const {
    Log(LogLevel::Info, message, exception);
  }

  const std::string Tag;

 private:
  std::shared_ptr<const LogConfig> config;
  std::int64_t category;
};

struct LogManager {
  static void Init(std::shared_ptr<const LogConfig> config);
  static LogManager Default();  // before Init: the one below
  static LogManager NullLogManager();

  Logger GetLogger(std::string tag, std::shared_ptr<const LogConfig> config = nullptr) const;

  std::shared_ptr<const LogConfig> Config;
};
