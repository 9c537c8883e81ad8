// Names everything in levels and texts that the game could not use.
//   plok_check            all that is shipped
//   plok_check FILE…      section files, or downloaded level files (encrypted ones too)
// Ends with 1 when something is wrong.
#include "data/Encrypter.h"
#include "data/LevelFile.h"
#include "data/PlayerPrefsManager.h"
#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Resources.h"
#include "framework/Json.h"
#include "fx/texts/LanguageFile.h"

namespace {

int faults = 0;
void Report(const std::string& line) {
  fmt::print("{}\n", line);
  faults++;
}

JsonValue Parse(const std::string& name, const std::string& text) {
  std::string error;
  JsonValue json = JsonValue::Parse(text, &error);
  if (!json.IsObject()) Report(fmt::format("{}: {}", name, error.empty() ? "no object" : error));
  return json;
}
JsonValue Shipped(const std::string& path) { return Parse(path, TextAsset::Load(path)->text); }

void CheckLevels(const std::string& name, const JsonValue& file, bool wholeSection) {
  if (file.IsObject())
    for (auto& fault : LevelFile::Check(file, wholeSection)) Report(fault.Place(name));
}

void CheckShipped() {
  int sections = 0;
  for (;; sections++) {
    const std::string name = LevelFile::SectionName(sections + 1), path = LevelFile::SectionPath(name);
    if (!Resources::Exists(path)) break;
    CheckLevels(name, Shipped(path), true);
  }
  PlayerPrefsManager::setAvailableLanguages();
  const JsonValue english = Shipped(LanguageFile::Path(PlayerPrefsManager::DEFAULT_LANGUAGE));
  auto& languages = PlayerPrefsManager::state.languageConfigs.languages;
  for (auto& config : languages) {
    const std::string path = LanguageFile::Path(config.language);
    if (!Resources::Exists(path))
      Report(path + " is missing");
    else
      for (auto& fault : LanguageFile::Compare(Shipped(path), english)) Report(path + ": " + fault);
  }
  fmt::print("{} sections, {} languages, {} faults\n", sections, languages.size(), faults);
}

void CheckFile(const std::string& file) {
  auto text = Files::Read(file);
  if (!text) return Report(file + " can't be read");
  if (Encrypter::IsEncryptedFileContent(*text, Encrypter::PassPhrase()))
    text = Encrypter::DecryptRijndael(*text, Encrypter::PassPhrase());
  CheckLevels(file, Parse(file, *text), false);
}

}  // namespace

int main(int argc, char** argv) {
  Engine engine(EngineOptions{.drawing = false, .title = "Plok"});
  if (argc < 2) CheckShipped();
  for (int i = 1; i < argc; i++) CheckFile(argv[i]);
  return faults ? 1 : 0;
}
