#include "framework/spare/EditorDebug.h"

#include "framework/logging/DebugConsole.h"

void EditorDebug::AddHistory(std::string data) {
  Log(DebugLogType::Log, data);
  BaseLog::AddHistory(std::move(data));
}
void EditorDebug::Log(DebugLogType type, const std::string& msg) {
  if (IsLogTypeEnabled(type)) DebugConsole::Write(type, msg);
}
void EditorDebug::LogError(const std::string& msg, const std::exception& exception) {
  DebugConsole::Write(DebugLogType::Error, msg);
  DebugConsole::Write(DebugLogType::Exception, TypeNameOf(exception) + ": " + exception.what());
}
