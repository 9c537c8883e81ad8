#include "eventstream/storage/FileSystemFacade.h"

#include <fnmatch.h>

#include <filesystem>

#include "engine/Files.h"
#include "framework/Exception.h"

namespace eventstream {

namespace fs = std::filesystem;

void FileSystemFacade::WriteAllText(const std::string& path, const std::string& contents) {
  const Files::Silence silence;
  if (!Files::Write(path, contents)) throw FileException("can't write " + path);
}

std::string FileSystemFacade::ReadAllText(const std::string& path) {
  const Files::Silence silence;
  auto text = Files::Read(path);
  if (!text) throw FileException("can't read " + path);
  return std::move(*text);
}

bool FileSystemFacade::FileExists(const std::string& path) { return Files::Exists(path); }
void FileSystemFacade::Delete(const std::string& path) { fs::remove(path); }
void FileSystemFacade::CreateDirectory(const std::string& path) { fs::create_directories(path); }

std::vector<std::string> FileSystemFacade::EnumerateFiles(const std::string& path, const char* pattern,
                                                          bool recursive) {
  std::vector<std::string> files;
  for (auto& entry : fs::directory_iterator(path)) {
    const std::string name = entry.path().filename();
    std::error_code gone;
    if (!entry.is_directory(gone)) {
      if (!Files::IsUnfinished(name) && fnmatch(pattern, name.c_str(), 0) == 0) files.push_back(entry.path());
    } else if (recursive) {
      std::ranges::move(EnumerateFiles(entry.path(), pattern, true), std::back_inserter(files));
    }
  }
  return files;
}

std::int64_t FileSystemFacade::FileSize(const std::string& path) {
  std::error_code error;
  const auto size = fs::file_size(path, error);
  return error ? 0 : std::int64_t(size);
}

bool FileSystemFacade::DirectoryExists(const std::string& path) {
  std::error_code error;
  return fs::is_directory(path, error);
}

void FileSystemFacade::DeleteUnfinished(const std::string& path) {
  for (auto& folder : Files::List(path)) Files::RemoveUnfinished(path + "/" + folder);
}

}  // namespace eventstream
