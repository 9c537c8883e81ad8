// The makers' legal pages come in several languages; the page's part for a language is named by a suffix.
#pragma once

#include <string>

#include "data/PlayerPrefsManager.h"

// Of the player's language; empty where the page has no part of its own for it.
inline std::string LegalPageSuffix() {
  static constexpr std::pair<std::string_view, std::string_view> Suffixes[] = {
      {"DE", "de"}, {"ES", "es"},   {"FR", "fr"}, {"IT", "it"},
      {"JP", "jp"}, {"PT", "ptbr"}, {"RU", "ru"}, {"ZH", "zh"}};
  for (auto& [language, suffix] : Suffixes)
    if (language == PlayerPrefsManager::state.settingsLanguage) return std::string(suffix);
  return {};
}
