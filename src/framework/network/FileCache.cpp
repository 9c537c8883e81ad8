/*
 * Keeps downloads in a folder, each described by a JSON metafile that has the same name with
 * another extension. Names are derived from the address, so the same address finds its files again
 * in a later session. Cleaning up goes from the metafiles to the files they link to, so a file
 * without a metafile is left alone.
 */
#include "framework/network/FileCache.h"

#include "engine/Files.h"
#include "framework/HybridDebug.h"
#include "framework/Json.h"

// ---- The folder

FileCacher::FileCacher(std::string folderName)
    : FolderName(std::move(folderName)), Path(Files::DataFolder() + "/" + FolderName + "/") {
  Files::MakeFolder(Path);
}

void FileCacher::DeleteAllExpiredFiles() {
  std::int64_t now = FileTimeNow();
  for (auto& name : Files::List(Path)) {
    if (!name.ends_with(std::string(".") + MetafileInfo::MetaFileExtension)) continue;
    try {
      MetafileInfo info(Path + name);
      // A file expires at its very time, not just after it.
      if (info.ExpirationTime() <= now) info.DeleteWithLinkedFile();
    } catch (const FileException& e) {
      HybridDebug::LogError("a cached file was left as it is", e);
    }
  }
}

std::string CacheNameOf(const std::string& url) {
  // "shop/icon.png?size=2" is cut to "shop/icon.png" and then to "icon.png". Without a slash rfind
  // gives npos, and npos + 1 is 0, so nothing is erased.
  std::string name = url.substr(0, url.find_first_of("?#"));
  name.erase(0, name.rfind('/') + 1);
  return Files::PlainName(name) ? name : std::string();
}

// ---- The metafile

void MetafileInfo::Bind(Fields& f) {
  // These keys are the stored format: metafiles already on the disk are read by them.
  f("_url", _url)("_expirationTime", _expirationTime)("_linkedFilePath", _linkedFilePath);
  f("_metaFileFullPath", _metaFileFullPath)("_creationTime", _creationTime);
}

MetafileInfo::MetafileInfo(std::string url, std::int64_t expirationTime, int priority)
    : _url(std::move(url)), _expirationTime(expirationTime), _priority(priority) {
  std::string name = CacheNameOf(_url);
  // "icon.png" becomes "icon.json", and so does "icon", as rfind then gives npos and substr takes
  // it all.
  if (!name.empty()) _fileName = name.substr(0, name.rfind('.')) + "." + MetaFileExtension;
}

bool MetafileInfo::ExistInFolder(const std::string& folder) const {
  return !_fileName.empty() && Files::Exists(GetFilePath(folder));
}

void MetafileInfo::Serialize(const std::string& folder) {
  if (_fileName.empty()) throw FileException("no file name can be made of the address " + _url);
  // Time and path are part of the text, so they must be set before it is made.
  _creationTime = FileTimeNow();
  _metaFileFullPath = GetFilePath(folder);
  if (!Files::Write(_metaFileFullPath, ToJson(*this, true)))
    throw FileException("can't write " + _metaFileFullPath);
}

bool MetafileInfo::DeserializeByFullPath(const std::string& fullPath) {
  auto text = Files::Read(fullPath);
  if (!text) throw FileException("can't read " + fullPath);
  std::string error;
  if (!FromJson(*text, *this, &error)) throw FileException("can't read " + fullPath + ": " + error);
  _metaFileFullPath = fullPath;
  // Only a metafile opened by its path has no name yet; one made from an address keeps its own.
  if (_fileName.empty()) _fileName = fullPath.substr(fullPath.rfind('/') + 1);
  return true;
}

void MetafileInfo::DeleteWithLinkedFile() {
  // What the metafile says must not reach beyond its own folder.
  std::string folder = _metaFileFullPath.substr(0, _metaFileFullPath.rfind('/') + 1);
  // The order matters: substr would throw for a link shorter than the folder, but starts_with has
  // ruled that out.
  bool within =
      _linkedFilePath.starts_with(folder) && Files::PlainName(_linkedFilePath.substr(folder.size()));
  if (!within || !Files::Exists(_linkedFilePath)) return;
  Files::Remove(_linkedFilePath);
  Files::Remove(_metaFileFullPath);
}
