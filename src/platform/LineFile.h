// A file of readable lines in the data folder, for the twins of services that only listen. Lines are made and
// written on a thread of its own, once a second and at the end. Past 1 MiB the file becomes "NAME.old".
// Failures are silent. Any thread.
#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

class LineFile {
 public:
  static constexpr std::size_t Largest = 1 << 20;

  explicit LineFile(const std::string& name);
  ~LineFile() { Flush(); }

  void Add(std::function<std::string()> line);
  void Flush();

 private:
  const std::string file;
  std::mutex lock, writing;
  std::condition_variable_any resting;
  std::vector<std::function<std::string()>> lines;
  std::jthread writer;  // from the first line on; last, so that it ends first
};
