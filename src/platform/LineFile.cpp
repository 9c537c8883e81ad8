#include "platform/LineFile.h"

#include <filesystem>

#include "engine/Files.h"

LineFile::LineFile(const std::string& name) : file(Files::DataFolder() + "/" + name) {}

// Nobody is woken: that would cost the caller more than all the rest.
void LineFile::Add(std::function<std::string()> line) {
  std::lock_guard guard(lock);
  lines.push_back(std::move(line));
  if (writer.joinable()) return;
  writer = std::jthread([this](std::stop_token stop) {
    for (; !stop.stop_requested(); Flush()) {
      std::unique_lock guard(lock);
      resting.wait_for(guard, stop, std::chrono::seconds(1), [] { return false; });
    }
  });
}

void LineFile::Flush() {
  std::lock_guard one(writing);
  std::unique_lock guard(lock);
  const auto due = std::exchange(lines, {});
  guard.unlock();

  const Files::Silence silence;
  for (auto& line : due) {
    std::error_code error;
    if (std::filesystem::file_size(file, error) > Largest && !error)
      std::filesystem::rename(file, file + ".old", error);
    Files::Append(file, line() + "\n");
  }
}
