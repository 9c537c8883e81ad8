/*
 * Writes entries to HybridDebug, folding six levels into three kinds of line.
 */
#include "framework/logging/LogTarget.h"

#include "framework/HybridDebug.h"

void HybridLogTarget::Write(const Entry& entry, const IFormatter& formatter) {
  using enum DebugLogType;
  constexpr DebugLogType types[] = {Log, Log, Log, Warning, Error, Error};
  // The level is an index into the table, so others must leave first.
  if (entry.Level < LogLevel::Trace || entry.Level > LogLevel::Fatal) return;
  HybridDebug::Log(types[int(entry.Level)], formatter.Format(entry));
}

void HybridLogTarget::Write(const std::string&) { throw NotImplementedException("a line needs a level"); }
