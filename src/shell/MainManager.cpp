#include "shell/MainManager.h"

#include <fmt/format.h>

#include <algorithm>

#include "data/Level.h"
#include "engine/Random.h"

static const Register<MainManager> type;

void MainManager::Bind(Fields& f) {
  f("simplePrefab", simplePrefab)("popupParent", popupParent)("mapUIDependency", mapUIDependency);
  f("m_gameSparks", m_gameSparks);
}

void MainManager::OnCreate() {
  if (!Instance.Claim(*this)) return;
  KeepAcrossScenes(Owner());
  LoadLocalizationIfNecessary();
}

int MainManager::currentLevelHeight() {
  const auto& part = state.currentLevelPart;
  return part && part->height > state.levelDefaultHeight
             ? std::min(part->height, state.levelDefaultHeightAdjusted)
             : state.levelDefaultHeight;
}

std::string MainManager::NewGuid() {
  std::uint32_t r[4];
  for (auto& part : r) part = Chance().Next();
  return fmt::format("{:08x}-{:04x}-4{:03x}-{:04x}-{:04x}{:08x}", r[0], r[1] >> 16, r[1] & 0xFFF,
                     (r[2] >> 16 & 0x3FFF) | 0x8000, r[2] & 0xFFFF, r[3]);
}
