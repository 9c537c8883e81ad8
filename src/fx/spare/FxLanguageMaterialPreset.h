// One material a language, for a label that needs its own.
#pragma once

#include <map>

#include "engine/Resources.h"
#include "engine/Text.h"

class FxLanguageMaterialPreset final : public DataAsset {
 public:
  bool HasOverrideFor(const std::string& language) const { return m_MaterialPresets.contains(language); }
  MaterialRef GetMaterialPresetForLanguage(const std::string& language) const;
  void Bind(Fields& f) override;
  void OnLoad() override;

 private:
  MaterialRef m_FallbackMaterial;
  std::vector<std::string> m_LanguageKeys;
  std::vector<MaterialRef> m_MaterialValues;
  std::map<std::string, MaterialRef> m_MaterialPresets;
};
