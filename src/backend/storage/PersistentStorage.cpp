#include "backend/PersistentStorage.h"

#include "engine/Files.h"

void PersistentStorage::Write(const std::string& key, const std::string& text) const {
  if (!Files::WritePrivate(FileOf(key), text)) throw FileException("it can't be written");
}

std::optional<std::string> PersistentStorage::Read(const std::string& key) const {
  auto text = Files::Read(FileOf(key));
  if (!text && Files::Exists(FileOf(key))) throw FileException("it can't be read");
  return text;
}

bool PersistentStorage::RemoveData(const std::string& key) const {
  if (!Files::Exists(FileOf(key))) return false;
  if (!Files::Remove(FileOf(key))) throw FileException("it can't be removed");
  return true;
}

void PersistentStorage::KeepAside(const std::string& key) const {
  if (Files::Exists(FileOf(key))) Files::KeepAside(FileOf(key));
}
