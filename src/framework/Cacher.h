// Objects kept in memory under a tag. Each tag belongs to one group, whose objects can be had together.
#pragma once

#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

// Which tag is in which group, both in the order they came.
class KeysInGroup {
 public:
  static constexpr const char* DefaultGroup = "Default";

  void AddElement(const std::string& tag, const std::string& group);
  bool RemoveElement(const std::string& tag, const std::string& group);
  bool RemoveGroup(const std::string& group);
  bool TryGetGroupByTag(const std::string& tag, std::string& group) const;
  bool TryGetValues(const std::string& group, std::vector<std::string>& tags) const;
  void Clear();
  std::vector<std::string> GetGroupKeys() const;

 private:
  using Group = std::pair<std::string, std::vector<std::string>>;
  Group* Find(const std::string& group);

  std::vector<Group> _elementsIDInAGroup;
  std::unordered_map<std::string, std::string> _elementIDGroupMapping;
};

template <class T>
class Cacher {
 public:
  // A tag that is there gets the new element and stays in its group.
  void Add(const std::string& tag, T element, const std::string& group = KeysInGroup::DefaultGroup) {
    if (!_elementsInCache.insert_or_assign(tag, std::move(element)).second) return;
    _keysInGroup.AddElement(tag, group);
  }
  // A tag that is there stays as it is. One tag is in one group: the first named.
  void Add(const std::string& tag, T element, const std::vector<std::string>& groups) {
    if (_elementsInCache.count(tag)) return;
    Add(tag, std::move(element), groups.empty() ? std::string(KeysInGroup::DefaultGroup) : groups.front());
  }
  // False, with the default value, for a tag that is not there.
  bool TryGet(const std::string& tag, T& result) const {
    auto found = _elementsInCache.find(tag);
    result = found == _elementsInCache.end() ? T() : found->second;
    return found != _elementsInCache.end();
  }
  bool RemoveElement(const std::string& id) {
    std::string group;
    return _keysInGroup.TryGetGroupByTag(id, group) && RemoveElementInGroup(id, group);
  }
  bool RemoveElementInGroup(const std::string& id, const std::string& group) {
    return _keysInGroup.RemoveElement(id, group) && _elementsInCache.erase(id) > 0;
  }
  // An unknown group is as good as removed. A removed one stays known, and empty.
  bool RemoveGroup(const std::string& group) {
    std::vector<std::string> tags;
    _keysInGroup.TryGetValues(group, tags);
    bool all = true;
    for (auto& tag : tags) all &= RemoveElementInGroup(tag, group);
    return all;
  }
  // In the order of the groups named.
  std::vector<T> GetAllElementsInGroups(const std::vector<std::string>& groups) const {
    std::vector<T> elements;
    for (auto& group : groups) {
      std::vector<std::string> tags;
      _keysInGroup.TryGetValues(group, tags);
      for (auto& tag : tags)
        if (auto found = _elementsInCache.find(tag); found != _elementsInCache.end())
          elements.push_back(found->second);
    }
    return elements;
  }
  std::vector<T> GetAllElementsInGroups() const {
    return GetAllElementsInGroups(_keysInGroup.GetGroupKeys());
  }
  void Clear() {
    _elementsInCache.clear();
    _keysInGroup.Clear();
  }

 private:
  std::unordered_map<std::string, T> _elementsInCache;
  KeysInGroup _keysInGroup;
};
