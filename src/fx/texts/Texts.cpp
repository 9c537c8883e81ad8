#include "fx/Texts.h"

#include "data/PlayerPrefsManager.h"
#include "engine/Resources.h"
#include "engine/Text.h"
#include "framework/HybridDebug.h"
#include "framework/PerGame.h"
#include "framework/Unicode.h"
#include "fx/texts/LanguageFile.h"

static const PerGame renewed(Texts::state);

namespace {

std::optional<LanguageFile::Table> ReadTable(std::string_view language) {
  const std::string path = LanguageFile::Path(language);
  if (!Resources::Exists(path)) return {};
  auto file = TextAsset::Load(path);
  std::string error;
  const JsonValue json = file ? JsonValue::Parse(file->text, &error) : JsonValue();
  if (json.IsObject()) return LanguageFile::Read(json);
  HybridDebug::Log(DebugLogType::Error, "{} can't be read: {}", path, error.empty() ? "no object" : error);
  return {};
}

struct FontsOf {
  std::string_view language, gameFont, gameTMPFont;
};
constexpr FontsOf fonts[] = {{"JP", "Fonts/Keifont", "Fonts/Keifont_SDF_32"},
                             {"KO", "Fonts/Korean", "Fonts/Korean_SDF_32"},
                             {"ZH", "Fonts/NotoSans", "Fonts/NotoSans_SDF_32"},
                             {"", "Fonts/OpenSans-Bold", "Fonts/OpenSans-Bold"}};

}  // namespace

void Texts::LoadLanguageJson() {
  auto table = ReadTable(PlayerPrefsManager::state.settingsLanguage);
  if (!table) table = ReadTable(PlayerPrefsManager::DEFAULT_LANGUAGE);
  if (table) state.languageJson = std::move(table);
}

void Texts::LoadLanguageFont() {
  for (auto& f : fonts)
    if (f.language.empty() || f.language == PlayerPrefsManager::state.settingsLanguage) {
      state.gameFont = Font::Load(f.gameFont);
      state.gameTMPFont = Font::Load(f.gameTMPFont);
      return;
    }
}

void Texts::LoadLocalizationIfNecessary() {
  if (state.languageJson) return;
  LoadLanguageJson();
  LoadLanguageFont();
}

std::string Texts::GetText(std::string_view tag) {
  std::string key(tag);
  if (state.languageJson && !key.empty())
    if (auto found = state.languageJson->find(key); found != state.languageJson->end()) return found->second;
  return key;
}

bool Texts::IsArabic(char16_t c) {
  return (c >= 0x600 && c <= 0x6FF) || (c >= 0x750 && c <= 0x77F) || (c >= 0xFB50 && c <= 0xFC3F) ||
         (c >= 0xFE70 && c <= 0xFEFC);
}

std::u16string Texts::Reverse(std::u16string_view s) { return {s.rbegin(), s.rend()}; }

std::string Texts::ConvertString(std::string_view source) {
  std::u16string line, word;
  auto flush = [&] {
    line.insert(0, Reverse(word));
    word.clear();
  };
  for (char16_t c : ToUtf16(source)) {
    if (IsArabic(c)) {
      word += c;
      continue;
    }
    flush();
    if (c == u' ')
      line.insert(0, 1, c);
    else
      line += c;
  }
  flush();
  return ToUtf8(line);
}
