#include "framework/Cacher.h"

#include <algorithm>

KeysInGroup::Group* KeysInGroup::Find(const std::string& group) {
  auto found = std::ranges::find(_elementsIDInAGroup, group, &Group::first);
  return found == _elementsIDInAGroup.end() ? nullptr : &*found;
}

void KeysInGroup::AddElement(const std::string& tag, const std::string& group) {
  Group* known = Find(group);
  if (!known) known = &_elementsIDInAGroup.emplace_back(group, std::vector<std::string>());
  if (std::ranges::find(known->second, tag) != known->second.end()) return;
  known->second.push_back(tag);
  _elementIDGroupMapping[tag] = group;
}

bool KeysInGroup::RemoveElement(const std::string& tag, const std::string& group) {
  Group* known = Find(group);
  if (!known || std::erase(known->second, tag) == 0) return false;
  _elementIDGroupMapping.erase(tag);
  return true;
}

bool KeysInGroup::RemoveGroup(const std::string& group) {
  Group* known = Find(group);
  if (!known) return false;
  for (auto& tag : known->second) _elementIDGroupMapping.erase(tag);
  _elementsIDInAGroup.erase(_elementsIDInAGroup.begin() + (known - _elementsIDInAGroup.data()));
  return true;
}

bool KeysInGroup::TryGetGroupByTag(const std::string& tag, std::string& group) const {
  auto found = _elementIDGroupMapping.find(tag);
  if (found != _elementIDGroupMapping.end()) group = found->second;
  return found != _elementIDGroupMapping.end();
}

bool KeysInGroup::TryGetValues(const std::string& group, std::vector<std::string>& tags) const {
  const Group* known = const_cast<KeysInGroup*>(this)->Find(group);
  if (known) tags = known->second;
  return known;
}

void KeysInGroup::Clear() {
  _elementsIDInAGroup.clear();
  _elementIDGroupMapping.clear();
}

std::vector<std::string> KeysInGroup::GetGroupKeys() const {
  std::vector<std::string> keys;
  for (auto& [group, tags] : _elementsIDInAGroup) keys.push_back(group);
  return keys;
}
