#include "framework/AssetSelectors.h"

#include "engine/SceneObject.h"
#include "framework/HybridDebug.h"

std::string_view ConstantKey::GetValue(std::string_view value) const {
  auto keys = AllValues();
  auto known = std::ranges::find(keys, value);
  return known == keys.end() ? GetConvertedValue(value) : *known;
}

std::string_view ConstantKey::GetConvertedValue(std::string_view) const {
  auto keys = AllValues();
  return keys.empty() ? std::string_view() : keys.front();
}

void selectors::WarnAboutMissing(std::string_view key) {
  HybridDebug::Log(DebugLogType::Warning, "GetAsset {} not found will be used the first asset as default",
                   key);
}

std::vector<std::string> selectors::Without(const std::vector<std::string>& old,
                                            const std::vector<std::string>& still) {
  std::vector<std::string> gone;
  for (auto& key : old)
    if (std::ranges::find(still, key) == still.end() && std::ranges::find(gone, key) == gone.end())
      gone.push_back(key);
  return gone;
}

void BundleTypeInfo::Bind(Fields& f) {
  f("MainBackGround", MainBackGround)("TitleBackGround", TitleBackGround)("BoosterBackGround",
                                                                          BoosterBackGround);
  f("Glow", Glow)("GlowTint", GlowTint);
}
void DayTypeInfo::Bind(Fields& f) {
  f("BackGround", BackGround)("Glow", Glow)("GlowTint", GlowTint)("PrizeBackGround", PrizeBackGround);
}
void PackageInfo::Bind(Fields& f) { f("Prefab", Prefab)("SizeY", SizeY); }
