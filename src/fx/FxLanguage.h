// The localised label: holds a text's key instead of the text, and shows it in the language of the moment
// with that language's font and material. It sits beside a Text. In content files:
//   <text key="YES" style="Title"/>
#pragma once

#include "engine/Component.h"
#include "engine/Text.h"

class FxLanguageMaterials;

class FxLanguage : public Component {
 public:
  void Setup();         // finds the text; lists that fill rows before they are active call it first
  virtual void Init();  // the text anew, in the present language: run on every label when that changes

  void SetTagText(std::string_view tag);                                  // nothing for an empty one
  void SetTagTextAndValue(std::string_view tag, std::string_view value);  // the value stands for "XXX"
  void SetTagTextAndValue(std::string_view tag, int value) { SetTagTextAndValue(tag, std::to_string(value)); }
  void SetText(std::string_view text, bool avoidUsingTag = true);  // as it is, in every language
  void SetText(int number) { SetText(std::to_string(number)); }
  void SetTag(std::string_view newTag) { tagText = newTag; }  // shows at the next Init; not in use
  static std::string GetString(std::string_view tag);
  std::string GetText() const;
  const std::string& Key() const { return tagText; }
  void Clear();                                     // the text; the key stays
  void SetFontSize(float fontSize, bool autoSize);  // not in use
  void SetTextPosition(Vec2 position);              // not in use
  Color GetColor() const;
  void SetColor(Color color);
  Ref<Text> Label() const { return textMeshPro; }

  void OnCreate() override { Setup(); }
  void OnEnable() override;
  void OnStart() override;
  void Bind(Fields& f) override;

 private:
  void Show(std::string text);
  void SetupFont(const std::string& language);

  Ref<Text> textMeshPro;
  std::string tagText;  // a key, or several joined by ","
  std::string tagValue;
  bool valueGiven = false;  // also an empty one takes the place of "XXX"
  std::string style;        // of the letters: "Title", "Button"
  bool m_isSetup = false, started = false;
  bool _avoidUsingTagText = false;     // the key may hold a ","
  bool _useCustomMaterialTag = false;  // keeps its own font and material where the language allows it
  std::shared_ptr<const FxLanguageMaterials> _materialOverride;
};

struct LanguageInstance {
  std::string LanguageID;
  Ref<SceneObject> Instance;
  void Bind(Fields& f);
};

// Shows the one of several prepared objects that belongs to the language.
class FxLanguageWithInstances : public Component {
 public:
  virtual void Init();
  void OnStart() override { Init(); }
  void Bind(Fields& f) override;

 private:
  std::vector<LanguageInstance> _instances;
};
