// Tables of looks by text key, filled in content files: key to asset, and type to key to asset. Screens ask
// GetAsset.
#pragma once

#include <span>

#include "engine/Fields.h"
#include "engine/Sprite.h"

// A fixed set of keys. A subclass lists its constants in `Values` and gives that list.
class ConstantKey {
 public:
  virtual ~ConstantKey() = default;
  virtual std::span<const std::string_view> AllValues() const = 0;
  // The value itself when it is a key, else what GetConvertedValue makes of it.
  std::string_view GetValue(std::string_view value) const;
  // For outside names; the set's first key unless a subclass knows better.
  virtual std::string_view GetConvertedValue(std::string_view value) const;
};

class BackGroundSpriteKey final : public ConstantKey {
 public:
  static constexpr std::string_view MainBackGround = "MainBackGround", TitleBackGround = "TitleBackGround",
                                    BoosterBackGround = "BoosterBackGround";
  static constexpr std::string_view Values[] = {MainBackGround, TitleBackGround, BoosterBackGround};
  std::span<const std::string_view> AllValues() const override { return Values; }
};

struct PrefabInUIBundleKey {
  static constexpr std::string_view MainPrefab = "MainPrefab";
};

namespace selectors {
void WarnAboutMissing(std::string_view key);
std::vector<std::string> Without(const std::vector<std::string>& old, const std::vector<std::string>& still);

// The first with that key, as an iterator.
template <class List>
auto Find(List& list, std::string_view key) {
  return std::find_if(list.begin(), list.end(), [&](auto& e) { return e.Key == key; });
}
template <class List>
auto& FindOrAdd(List& list, const std::string& key) {
  auto found = Find(list, key);
  if (found != list.end()) return *found;
  list.emplace_back().Key = key;
  return list.back();
}
template <class List>
bool Delete(List& list, std::string_view key) {
  auto found = Find(list, key);
  if (found == list.end()) return false;
  list.erase(found);
  return true;
}
}  // namespace selectors

template <class Asset>
struct KeyValueElement {
  std::string Key;
  Asset Value{};
  void Bind(Fields& f) { f("Key", Key)("Value", Value); }
};

template <class Asset>
class ElementsByKey {
 public:
  using Element = KeyValueElement<Asset>;

  std::string Key;              // the table's own name
  std::vector<Element> Assets;  // in the order of the file

  const Element* GetElement(std::string_view key) const {
    auto found = selectors::Find(Assets, key);
    return found == Assets.end() ? nullptr : &*found;
  }
  // The first asset stands in for a missing one, with a warning; an empty value when there is none at all.
  Asset GetAsset(std::string_view key) const {
    const Element* element = GetElement(key);
    if (!element) selectors::WarnAboutMissing(key);
    if (!element && !Assets.empty()) element = &Assets.front();
    return element ? element->Value : Asset();
  }
  Element& AddAsset(const std::string& key) { return selectors::FindOrAdd(Assets, key); }
  bool DeleteAsset(std::string_view key) { return selectors::Delete(Assets, key); }
  void DeleteKeys(const std::vector<std::string>& keys) {
    for (auto& key : keys) DeleteAsset(key);
  }
  // Makes the table hold these keys: those of the last set-up that are not among them go, new ones come
  // empty.
  void Setup(const std::vector<std::string>& keys) {
    auto removed = selectors::Without(std::exchange(_currentKeys, keys), keys);
    for (auto& key : keys) AddAsset(key);
    DeleteKeys(removed);
  }
  void Bind(Fields& f) { f("Key", Key)("Assets", Assets)("_currentKeys", _currentKeys); }

 private:
  std::vector<std::string> _currentKeys;
};

template <class Asset>
class ElementsSelectorByType {
 public:
  using Table = ElementsByKey<Asset>;
  using Remapper = std::function<std::string(const std::string&)>;

  std::vector<Table> Assets;  // one table a type, named by its Key

  const Table* GetAssets(std::string_view type) const {
    auto found = selectors::Find(Assets, type);
    return found == Assets.end() ? nullptr : &*found;
  }
  Asset GetAsset(std::string_view type, std::string_view key) const {
    const Table* table = GetAssets(type);
    return table ? table->GetAsset(key) : Asset();
  }
  Table& AddAssets(const std::string& type) { return selectors::FindOrAdd(Assets, type); }
  bool DeleteAssets(std::string_view type) { return selectors::Delete(Assets, type); }
  void DeleteAssets(const std::vector<std::string>& types) {
    for (auto& type : types) DeleteAssets(std::string_view(type));
  }
  void DeleteKeys(const std::vector<std::string>& keys) {
    for (auto& table : Assets) table.DeleteKeys(keys);
  }
  void Setup(const std::vector<std::string>& elementTypes, const std::vector<std::string>& keys,
             const Remapper& typeRemapper = {}) {
    auto removed = selectors::Without(std::exchange(_currentTypes, elementTypes), elementTypes);
    for (auto& type : elementTypes) {
      Table& table = AddAssets(type);
      if (typeRemapper) table.Key = typeRemapper(type);
      table.Setup(keys);
    }
    DeleteAssets(removed);
  }
  void Bind(Fields& f) { f("Assets", Assets)("_currentTypes", _currentTypes); }

 private:
  std::vector<std::string> _currentTypes;
};

// ---- The tables of the store and the daily calendar

struct BundleTypeInfo {
  SpriteRef MainBackGround, TitleBackGround, BoosterBackGround, Glow;
  Color GlowTint;
  void Bind(Fields& f);
};
struct DayTypeInfo {
  SpriteRef BackGround, Glow;
  Color GlowTint, PrizeBackGround;
  void Bind(Fields& f);
};
struct PackageInfo {
  Ref<SceneObject> Prefab;  // a template
  float SizeY = 1;
  void Bind(Fields& f);
};

using BundleTypeInfoKeyValueElement = KeyValueElement<BundleTypeInfo>;
using BundleTypeInfoKeyValueElementGroup = ElementsByKey<BundleTypeInfo>;
using BundleTypeInfoSelector = ElementsSelectorByType<BundleTypeInfo>;
using CalendarTypeInfoKeyValueElement = KeyValueElement<DayTypeInfo>;
using DayTypeInfoKeyValueElementGroup = ElementsByKey<DayTypeInfo>;
using PackageInfoKeyValueElement = KeyValueElement<PackageInfo>;
using PackageInfoElementGroup = ElementsByKey<PackageInfo>;
using SpriteKeyValueElement = KeyValueElement<SpriteRef>;
using SpriteKeyValueElementGroup = ElementsByKey<SpriteRef>;
using SpritesSelector = ElementsSelectorByType<SpriteRef>;
using PrefabKeyValueElement = KeyValueElement<Ref<SceneObject>>;
using PrefabKeyValueElementGroup = ElementsByKey<Ref<SceneObject>>;
using PrefabSelector = ElementsSelectorByType<Ref<SceneObject>>;
