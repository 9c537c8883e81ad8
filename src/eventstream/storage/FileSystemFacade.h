// The file storage's only way to the disk. Failures are thrown and never logged: an error in the log becomes
// an event, and on a full disk the stream would feed itself.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace eventstream {

class IFileSystemFacade {
 public:
  virtual ~IFileSystemFacade() = default;
  virtual void WriteAllText(const std::string& path, const std::string& contents) = 0;  // whole or not at all
  virtual std::string ReadAllText(const std::string& path) = 0;
  virtual bool FileExists(const std::string& path) = 0;
  virtual void Delete(const std::string& path) = 0;
  // Paths of the finished files whose names match the wildcard pattern.
  virtual std::vector<std::string> EnumerateFiles(const std::string& path, const char* pattern,
                                                  bool recursive) = 0;
  virtual std::int64_t FileSize(const std::string& path) = 0;  // 0 for one that is gone
  virtual bool DirectoryExists(const std::string& path) = 0;
  virtual void CreateDirectory(const std::string& path) = 0;
  // What a killed process left half written, in all folders below.
  virtual void DeleteUnfinished(const std::string& path) = 0;
};

class FileSystemFacade : public IFileSystemFacade {
 public:
  void WriteAllText(const std::string& path, const std::string& contents) override;
  std::string ReadAllText(const std::string& path) override;
  bool FileExists(const std::string& path) override;
  void Delete(const std::string& path) override;
  std::vector<std::string> EnumerateFiles(const std::string& path, const char* pattern,
                                          bool recursive) override;
  std::int64_t FileSize(const std::string& path) override;
  bool DirectoryExists(const std::string& path) override;
  void CreateDirectory(const std::string& path) override;
  void DeleteUnfinished(const std::string& path) override;
};

}  // namespace eventstream
