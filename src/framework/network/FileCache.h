// Downloaded files, kept in a folder of the data folder. Beside each lies a metafile (JSON) that tells
// where it came from and when it expires. Folder arguments end with a separator. Errors of the disk are
// thrown as FileException.
#pragma once

#include <cstdint>
#include <string>

#include "engine/Fields.h"

class ISerializableFile {
 public:
  virtual ~ISerializableFile() = default;
  virtual std::string FileName() const = 0;
  virtual bool ExistInFolder(const std::string& folder) const = 0;
  virtual void Serialize(const std::string& folder) = 0;
  virtual bool Deserialize(const std::string& folder) = 0;
  virtual std::string ID() const = 0;
};

class IFileCacher {
 public:
  virtual ~IFileCacher() = default;
  virtual bool IsInCache(const ISerializableFile& data) const = 0;
  virtual void Serialize(ISerializableFile& data) = 0;
  virtual bool Deserialize(ISerializableFile& data) = 0;
};

class FileCacher final : public IFileCacher {
 public:
  explicit FileCacher(std::string folderName);  // makes the folder

  const std::string FolderName;
  const std::string Path;

  bool IsInCache(const ISerializableFile& data) const override { return data.ExistInFolder(Path); }
  void Serialize(ISerializableFile& data) override { data.Serialize(Path); }
  bool Deserialize(ISerializableFile& data) override { return data.Deserialize(Path); }
  void DeleteAllExpiredFiles();
};

// The name under which an address is cached: its last segment, without query. Empty when that is no plain
// name.
std::string CacheNameOf(const std::string& url);

// Times are file times: 100 ns steps since 1 January 1601, UTC.
class MetafileInfo final : public ISerializableFile {
 public:
  static constexpr const char* MetaFileExtension = "json";

  MetafileInfo() = default;
  MetafileInfo(std::string url, std::int64_t expirationTime, int priority);
  explicit MetafileInfo(const std::string& fullPath) { DeserializeByFullPath(fullPath); }

  std::string FileName() const override { return _fileName; }
  std::string ID() const override { return {}; }
  std::string GetFilePath(const std::string& folder) const { return folder + _fileName; }
  bool ExistInFolder(const std::string& folder) const override;
  void Serialize(const std::string& folder) override;
  bool Deserialize(const std::string& folder) override { return DeserializeByFullPath(GetFilePath(folder)); }
  bool DeserializeByFullPath(const std::string& fullPath);
  void DeleteWithLinkedFile();

  const std::string& Url() const { return _url; }
  std::int64_t ExpirationTime() const { return _expirationTime; }
  std::int64_t CreationTime() const { return _creationTime; }
  int Priority() const { return _priority; }
  const std::string& LinkedFilePath() const { return _linkedFilePath; }
  void SetLinkedFilePath(std::string path) { _linkedFilePath = std::move(path); }
  const std::string& MetaFileFullPath() const { return _metaFileFullPath; }

  void Bind(Fields& f);

 private:
  std::string _url;
  std::int64_t _expirationTime = 0;
  std::string _linkedFilePath, _metaFileFullPath;
  std::int64_t _creationTime = 0;
  int _priority = 0;  // not stored
  std::string _fileName;
};
