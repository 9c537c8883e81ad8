#include "fx/spare/FxLanguageMaterialPreset.h"

#include "engine/Fields.h"

static const RegisterData<FxLanguageMaterialPreset> type;

void FxLanguageMaterialPreset::Bind(Fields& f) {
  f("m_FallbackMaterial", m_FallbackMaterial)("m_LanguageKeys", m_LanguageKeys);
  f("m_MaterialValues", m_MaterialValues);
}

void FxLanguageMaterialPreset::OnLoad() {
  if (m_LanguageKeys.size() != m_MaterialValues.size()) return;
  m_MaterialPresets.clear();
  for (std::size_t i = 0; i < m_LanguageKeys.size(); i++)
    m_MaterialPresets[m_LanguageKeys[i]] = m_MaterialValues[i];
}

MaterialRef FxLanguageMaterialPreset::GetMaterialPresetForLanguage(const std::string& language) const {
  auto found = m_MaterialPresets.find(language);
  return found == m_MaterialPresets.end() ? m_FallbackMaterial : found->second;
}
