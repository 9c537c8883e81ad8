// Lies over every screen: a spinner that keeps fingers away while something takes time, and short messages
// that rise and fade. From anywhere:
//   UIOverlay::ShowFloatingText("TRY_LATER");
//   UIOverlay::ShowFloatingText("LEVEL", {.value = "7", .color = Color(1, 0, 0, 1)});
#pragma once

#include <optional>

#include "shell/UIPopupWindow.h"

class CanvasGroup;
class FxLanguage;
class UIFloatingText;

// How a floating message looks, where it differs from the usual.
struct FloatingText {
  std::string value{};        // for "XXX"
  bool raw = false;           // the key is the text itself
  Ref<SceneObject> anchor{};  // the message takes its place and size
  std::optional<Color> color{};
};

struct UIOverlayOpening {
  std::optional<bool> spinWheel{};  // switches it
  std::string key{};                // of a message; empty: none
  FloatingText text{};
};

class UIOverlay final : public UIPopupWindow {
 public:
  static void ShowSpinWheel();
  static void HideSpinWheel();
  static bool Spins();
  static void ShowFloatingText(const std::string& key, const FloatingText& text = {});
  static void ShowFloatingTextOnce(const std::string& key);  // not while the same one still rises
  static void ShowGenericServerError();

  void Open(float delay, const PopupArgs& args) override;
  void Close() override;
  void ReturnToPool(Ref<UIFloatingText> floatingText) { m_pool.push_back(floatingText); }

  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  void ShowSpinWheelInternal(bool state);
  void ShowFloatingTextInternal(const std::string& key, const FloatingText& text);

  Ref<CanvasGroup> m_spinWheel;
  Ref<UIFloatingText> m_floatingTextTemplate;  // hidden: copied for each message
  std::vector<Ref<UIFloatingText>> m_pool;     // finished messages
  bool m_spinWheelActive = false, m_spinIsFading = false;
  double m_spinStart = 0;
  float m_fadeDuration = 0.25f;
};

// One message. Its object holds a label and may hold more; all of it fades together.
class UIFloatingText final : public Component {
 public:
  void Init(const std::string& key, const FloatingText& text);
  const std::string& Key() const { return m_key; }
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  float m_duration = 2;      // seconds
  float m_distance = 2;      // units it rises in a second
  float m_fadeTime = 0.25f;  // the share of its life for fading in, and again for fading out
  bool m_isSetup = false;
  double m_startTime = 0;
  std::string m_key;
  Ref<UIOverlay> m_parentScreen;
  Ref<FxLanguage> m_fxLanguage;
  Color m_default;
  Vec2 m_startPos, m_startSize{1, 1};
};
