/*
 * Sends log lines to the targets of a configuration and keeps one configuration as the default of
 * the whole process. Init replaces that default under the lock, and Default wraps whatever is
 * installed at the time of the call, or a silent one. Loggers carry their configuration with them,
 * so one handed out earlier doesn't follow a later Init.
 */
#include "framework/LogManager.h"

#include <fmt/chrono.h>

#include <mutex>

#include "framework/logging/LineFormatter.h"

namespace {
std::mutex lock;
std::shared_ptr<const LogConfig> installed;
}  // namespace

void LogConfig::AddTarget(LogLevel minLevel, LogLevel maxLevel, std::shared_ptr<Target> target) {
  TargetConfigs.push_back({minLevel, maxLevel, std::move(target)});
  // Both ends count: Info to Error marks 2, 3 and 4. Marks only add up over the targets.
  for (int level = int(minLevel); level <= int(maxLevel); level++) _levels.at(std::size_t(level)) = true;
}

void Logger::Log(LogLevel level, std::string_view message, const ExceptionPtr& exception) const {
  if (!config->IsLogEnabled(level, category)) return;
  const Entry entry{level, Tag, std::string(message), category, Calendar::Local(), exception};
  for (auto& target : config->TargetConfigs) {
    try {
      if (target.SupportsLevel(level)) target.Target->Write(entry, *config->Formatter);
    } catch (...) {  // costs this target the line; there is nowhere to tell of it
    }
  }
}

void LogManager::Init(std::shared_ptr<const LogConfig> config) {
  {
    // Let go before the greeting is logged: a target that calls Default while writing would
    // otherwise wait for itself.
    std::lock_guard guard(lock);
    installed = config;
  }
  const std::tm now = fmt::gmtime(std::time_t(Calendar::UtcMilliseconds() / 1000));
  Logger("XLog.LogManager", std::move(config))
      .Info(fmt::format(">>> LogManager initialized successfully. UTC time: {:%a, %d %b %Y %H:%M:%S} GMT",
                        now));
}

LogManager LogManager::Default() {
  std::lock_guard guard(lock);
  return installed ? LogManager{installed} : NullLogManager();
}

LogManager LogManager::NullLogManager() {
  auto silent = std::make_shared<LogConfig>(std::make_shared<NullFormatter>());
  silent->IsEnabled = false;
  return {silent};
}

Logger LogManager::GetLogger(std::string tag, std::shared_ptr<const LogConfig> config) const {
  if (tag.empty()) throw ArgumentNullException("tag");
  return {std::move(tag), config ? config : Config};
}
