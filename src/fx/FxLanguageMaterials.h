// Which font each language is written in, and that font's material for each style of label. A label keeps its
// style when the language changes.
#pragma once

#include <map>

#include "engine/Resources.h"
#include "engine/Text.h"

struct FontMaterial {
  std::string _key;  // the style: "Title"
  MaterialRef _material;
  void Bind(Fields& f);
};

struct LanguageFont {
  std::string _fontID;
  FontRef _fontAsset;
  std::vector<FontMaterial> _materialValues;
  MaterialRef _defaultMaterial;
  // By the part after the last "_" of a material's name ("Sans_Title"); the default for an unknown style.
  MaterialRef GetMaterialByName(std::string_view name) const;
  void Bind(Fields& f);
};

struct LanguageFontLink {
  std::string _fontID, _languageID;  // "Default" serves all without a link of their own
  void Bind(Fields& f);
};

class IFxLanguageMaterials {
 public:
  virtual ~IFxLanguageMaterials() = default;
  virtual void Setup(const std::string& language, Ref<Text> text) const = 0;
  virtual void Reset() const = 0;  // after a language change
};

class FxLanguageMaterials final : public DataAsset, public IFxLanguageMaterials {
 public:
  void Setup(const std::string& language, Ref<Text> text) const override;
  void Reset() const override;
  std::string GetLanguageID(const std::string& language) const;
  const LanguageFont* GetFontByID(std::string_view fontID) const;

  void Bind(Fields& f) override;
  static std::shared_ptr<const FxLanguageMaterials> Load(std::string_view path) {
    return LoadData<FxLanguageMaterials>(path);
  }

 private:
  std::vector<LanguageFont> _languageFonts;
  std::vector<LanguageFontLink> _languageFontLinks;
  mutable std::map<std::string, const LanguageFont*> _fonts;  // by language
  mutable std::map<std::string, MaterialRef> _materials;      // by the name of the material they replace
};
