// The texts and fonts of the player's language. Texts are in reading order; the label orders each line for
// the screen. Loaded by the main manager at its start, and again by the settings when the language changes.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/Callback.h"

class Font;

class Texts {
 public:
  struct State {
    // None before a table was loaded.
    std::optional<std::unordered_map<std::string, std::string>> languageJson;
    std::shared_ptr<const Font> gameFont, gameTMPFont;
  };
  static inline State state;
  static inline Event<> OnLanguageChanged;  // after the labels; for whoever keeps texts of its own

  static std::string GetText(std::string_view tag);  // a missing key gives the key
  static void LoadLanguageJson();
  static void LoadLanguageFont();
  static void LoadLocalizationIfNecessary();

  // Left-to-right order of an Arabic text, for a renderer that knows none. Works on UTF-16 units.
  static std::string ConvertString(std::string_view source);  // not in use
  static bool IsArabic(char16_t character);
  static std::u16string Reverse(std::u16string_view s);
};
