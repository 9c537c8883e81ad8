// A logger for tools: everything goes to the console, breadcrumbs too, and nothing to an error tracker. The
// game's own is DeviceDebug.
#pragma once

#include "framework/logging/Debuggers.h"

class EditorDebug final : public BaseLog {
 public:
  using BaseLog::BaseLog;
  void AddHistory(std::string data) override;
  void Log(DebugLogType type, const std::string& msg) override;
  void LogError(const std::string& msg, const std::exception& exception) override;
};
