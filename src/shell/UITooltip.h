// An invisible place that shows a short message when it is tapped, also over things that can't be used. Its
// object has a Button, too.
#pragma once

#include "engine/Graphic.h"

class UITooltip final : public Graphic {
 public:
  std::string Key, Replacement;  // a text's key, and the value for its "XXX"; no key: "TRY_LATER"
  std::string RawText;           // shown as it is, before the key

  void SetActive(bool state) { Owner()->SetActive(state); }
  void OnClick();

  void OnStart() override;
  void Draw(Painter&) override {}
  void Bind(Fields& f) override;

 private:
  bool m_useTransform = false;  // the message shows over the place itself
  bool m_debugShow = false;     // for developers: makes the place visible
  double m_nextClick = 0;
  float m_clickDelta = 0.5f;  // the shortest time between two messages
};
