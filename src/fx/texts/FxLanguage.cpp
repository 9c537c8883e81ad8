#include "fx/FxLanguage.h"

#include "data/PlayerPrefsManager.h"
#include "engine/Resources.h"
#include "framework/ServiceLocator.h"
#include "fx/FxLanguageMaterials.h"
#include "fx/Texts.h"

static const Register<FxLanguage> type;
static const Companion label{"Text", "FxLanguage"};  // so <text key="YES"/> is a localised label
static const Register<FxLanguageWithInstances> instancesType;

namespace {

// Lines of scripts that fill their height need less room between them.
float LineSpacing(std::string_view language) {
  return language == "ZH" ? -15 : language == "KO" ? -30 : language == "JP" ? 0 : -5;
}

// Languages whose letters a label's own font lacks.
bool NeedsOwnFont(std::string_view language) {
  return language == "ZH" || language == "KO" || language == "JP";
}

void ReplaceAll(std::string& text, std::string_view what, std::string_view by) {
  for (std::size_t at = 0; (at = text.find(what, at)) != text.npos; at += by.size())
    text.replace(at, what.size(), by);
}

}  // namespace

void FxLanguage::Bind(Fields& f) {
  f("key", tagText)("value", tagValue)("style", style)("avoidUsingTagText", _avoidUsingTagText);
  f("useCustomMaterialTag", _useCustomMaterialTag)("materialOverride", _materialOverride);
}

void FxLanguage::Setup() {
  if (m_isSetup) return;
  m_isSetup = true;
  textMeshPro = Get<Text>();
  if (textMeshPro && !style.empty()) textMeshPro->material = TextMaterial::Load("Materials/" + style);
}

void FxLanguage::OnEnable() {
  if (started) Init();
}

void FxLanguage::OnStart() {
  started = true;
  // A label designed with a key as its text shows that key's text. What code has written meanwhile is no key.
  if (tagText.empty() && textMeshPro && !_avoidUsingTagText) tagText = textMeshPro->text;
  Init();
}

void FxLanguage::SetupFont(const std::string& language) {
  if (!NeedsOwnFont(language) && _useCustomMaterialTag) return;
  if (_materialOverride) return _materialOverride->Setup(language, textMeshPro);
  if (auto shared = ServiceLocator::Find<IFxLanguageMaterials>()) shared->Setup(language, textMeshPro);
}

void FxLanguage::Init() {
  if (tagText.empty() || !textMeshPro) return;
  std::string text;
  if (_avoidUsingTagText) {
    text = GetString(tagText);
  } else {
    for (std::string_view rest = tagText; !rest.empty();) {
      std::size_t end = std::min(rest.find(','), rest.size());
      if (end > 0) text += GetString(rest.substr(0, end));
      rest.remove_prefix(std::min(end + 1, rest.size()));
    }
  }
  auto& language = PlayerPrefsManager::state.settingsLanguage;
  SetupFont(language);
  textMeshPro->lineSpacing = LineSpacing(language);
  if (text.empty()) return;
  if (valueGiven || !tagValue.empty()) ReplaceAll(text, "XXX", tagValue);
  Show(std::move(text));
}

void FxLanguage::Show(std::string text) {
  Setup();
  if (textMeshPro) textMeshPro->text = std::move(text);
}

void FxLanguage::SetTagText(std::string_view tag) {
  if (tag.empty()) return;
  tagText = tag;
  tagValue.clear();
  valueGiven = false;
  Show(GetString(tag));
}

void FxLanguage::SetTagTextAndValue(std::string_view tag, std::string_view value) {
  tagText = tag;
  tagValue = value;
  valueGiven = true;
  std::string text = GetString(tag);
  ReplaceAll(text, "XXX", value);
  Show(std::move(text));
}

void FxLanguage::SetText(std::string_view text, bool avoidUsingTag) {
  _avoidUsingTagText = avoidUsingTag;
  tagText.clear();
  tagValue.clear();
  valueGiven = false;
  Show(std::string(text));
}

std::string FxLanguage::GetString(std::string_view tag) { return Texts::GetText(tag); }
std::string FxLanguage::GetText() const { return textMeshPro ? textMeshPro->text : ""; }
void FxLanguage::Clear() { Show(""); }

void FxLanguage::SetFontSize(float fontSize, bool autoSize) {
  if (!textMeshPro) return;
  textMeshPro->autoSize = autoSize;
  textMeshPro->fontSize = fontSize;
}

void FxLanguage::SetTextPosition(Vec2 position) {
  if (textMeshPro) textMeshPro->Owner()->SetLocalPosition(position);
}

Color FxLanguage::GetColor() const { return textMeshPro ? textMeshPro->color : Color(); }
void FxLanguage::SetColor(Color color) {
  Setup();
  if (textMeshPro) textMeshPro->color = color;
}

void LanguageInstance::Bind(Fields& f) { f("language", LanguageID)("object", Instance); }
void FxLanguageWithInstances::Bind(Fields& f) { f("instance", _instances); }

void FxLanguageWithInstances::Init() {
  for (auto& i : _instances)
    if (i.Instance) i.Instance->SetActive(false);
  for (auto& i : _instances)
    if (i.LanguageID == PlayerPrefsManager::state.settingsLanguage) {
      if (i.Instance) i.Instance->SetActive(true);
      return;
    }
}
