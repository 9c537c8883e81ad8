// Small records of the client libraries, a JSON file for each key. A file is written whole or not at all, and
// only its owner may read it: it may hold a secret. Any thread. What goes wrong is thrown.
#pragma once

#include "backend/IDtoFormatter.h"

class PersistentStorage {
 public:
  PersistentStorage(std::string persistentDataPath, std::shared_ptr<IDtoFormatter> formatter)
      : _persistentDataPath(std::move(persistentDataPath)), _jsonSerializer(std::move(formatter)) {}

  template <class T>
  void StoreData(const std::string& key, const T& value) const {
    Write(key, _jsonSerializer->Serialize(value));
  }
  // None without a file.
  template <class T>
  std::optional<T> RestoreData(const std::string& key) const {
    const auto text = Read(key);
    return text ? _jsonSerializer->Deserialize<T>(*text) : std::nullopt;
  }
  bool RemoveData(const std::string& key) const;  // false: there was none
  void KeepAside(const std::string& key) const;   // what can't be read, before it is overwritten

 private:
  std::string FileOf(const std::string& key) const { return _persistentDataPath + "/" + key; }
  void Write(const std::string& key, const std::string& text) const;
  std::optional<std::string> Read(const std::string& key) const;

  std::string _persistentDataPath;
  std::shared_ptr<IDtoFormatter> _jsonSerializer;
};
