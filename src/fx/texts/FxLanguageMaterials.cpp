#include "fx/FxLanguageMaterials.h"

#include "engine/Fields.h"

static const RegisterData<FxLanguageMaterials> type;

void FontMaterial::Bind(Fields& f) { f("key", _key)("material", _material); }
void LanguageFont::Bind(Fields& f) {
  f("id", _fontID)("font", _fontAsset)("style", _materialValues)("material", _defaultMaterial);
}
void LanguageFontLink::Bind(Fields& f) { f("font", _fontID)("language", _languageID); }
void FxLanguageMaterials::Bind(Fields& f) { f("font", _languageFonts)("link", _languageFontLinks); }

MaterialRef LanguageFont::GetMaterialByName(std::string_view name) const {
  if (name.find("Material") != name.npos) return _defaultMaterial;
  if (auto split = name.rfind('_'); split != name.npos) name.remove_prefix(split + 1);
  if (name.ends_with(" (Instance)")) name.remove_suffix(11);
  for (auto& m : _materialValues)
    if (m._key == name) return m._material;
  return _defaultMaterial;
}

std::string FxLanguageMaterials::GetLanguageID(const std::string& language) const {
  for (auto& l : _languageFontLinks)
    if (l._languageID == language) return language;
  return "Default";
}

const LanguageFont* FxLanguageMaterials::GetFontByID(std::string_view fontID) const {
  for (auto& f : _languageFonts)
    if (f._fontID == fontID) return &f;
  return nullptr;
}

void FxLanguageMaterials::Setup(const std::string& language, Ref<Text> text) const {
  if (!text) return;
  auto [found, fresh] = _fonts.try_emplace(language);
  if (fresh) {
    std::string id = GetLanguageID(language);
    for (auto& l : _languageFontLinks)
      if (l._languageID == id) {
        found->second = GetFontByID(l._fontID);
        break;
      }
  }
  const LanguageFont* font = found->second;
  if (!font) return;
  std::string style = text->material ? text->material->name : "";
  text->font = font->_fontAsset;
  auto [material, unknown] = _materials.try_emplace(style);
  if (unknown) material->second = font->GetMaterialByName(style);
  if (material->second) text->material = material->second;
}

void FxLanguageMaterials::Reset() const {
  _fonts.clear();
  _materials.clear();
}
