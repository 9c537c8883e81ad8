/*
 * Writes time-stamped lines to stderr or a substitute function, and to a file that is changed at a
 * size cap. The shared state sits in one Output, whose own methods expect its lock to be held; the
 * public functions take it. A line is formatted before the lock is taken, then Output::Write sends
 * it out and changes the file if needed.
 */
#include "framework/logging/DebugConsole.h"

#include <cstdio>
#include <filesystem>
#include <mutex>

#include "engine/Time.h"
#include "framework/logging/Debuggers.h"

namespace {
struct Output {
  std::mutex lock;
  void (*screen)(std::string_view) = nullptr;
  std::string name;
  std::FILE* file = nullptr;
  std::size_t size = 0, cap = 0;

  // Appends to what an earlier run left, so size starts from the file's present length. Opening
  // comes first because it creates a file that isn't there yet.
  void Open() {
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(name).parent_path(), ignored);
    file = std::fopen(name.c_str(), "ab");
    auto there = std::filesystem::file_size(name, ignored);
    size = ignored ? 0 : std::size_t(there);
  }
  void Close() {
    if (file) std::fclose(file);
    file = nullptr;
  }
  void Write(std::string_view line) {
    if (screen)
      screen(line);
    else
      std::fwrite(line.data(), 1, line.size(), stderr);
    if (!file) return;
    // Checked before writing, so a line longer than the cap still goes whole into the fresh file.
    // The file is closed before the rename and opened again under its old name.
    if (size + line.size() > cap) {
      Close();
      std::error_code ignored;
      std::filesystem::rename(name, name + ".old", ignored);
      Open();
      if (!file) return;
    }
    std::fwrite(line.data(), 1, line.size(), file);
    std::fflush(file);  // the last lines before a crash are the ones that matter
    size += line.size();
  }
};
Output& TheOutput() {
  static Output& output = *new Output;  // threads may log until the very end
  return output;
}
}  // namespace

void DebugConsole::Write(DebugLogType type, std::string_view text) {
  // Indexed by the number of the type, so the order must follow DebugLogType.
  constexpr const char* names[] = {"error", "assert", "warning", "", "exception"};
  DateTime now = Calendar::Local();
  std::string line = fmt::format("{:02}:{:02}:{:02}.{:03} {:<9}{}\n", now.hour, now.minute, now.second,
                                 now.millisecond, names[int(type)], text);
  Output& output = TheOutput();
  std::lock_guard guard(output.lock);
  output.Write(line);
}

// An empty name closes the current file and leaves file logging off.
void DebugConsole::SetFile(const std::string& file, std::size_t cap) {
  Output& output = TheOutput();
  std::lock_guard guard(output.lock);
  output.Close();
  output.name = file;
  output.cap = cap;
  if (!file.empty()) output.Open();
}

// The function is called with the lock held, so it must not log or call back into DebugConsole:
// the mutex isn't recursive.
void DebugConsole::SetScreen(void (*write)(std::string_view)) {
  Output& output = TheOutput();
  std::lock_guard guard(output.lock);
  output.screen = write;
}
