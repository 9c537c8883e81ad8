#include "shell/UITooltip.h"

#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/Widgets.h"
#include "shell/UIOverlay.h"

static const Register<UITooltip> type;

void UITooltip::Bind(Fields& f) {
  Graphic::Bind(f);
  f("m_key", Key)("m_replacement", Replacement)("m_rawText", RawText)("m_useTransform", m_useTransform);
  f("m_debugShow", m_debugShow)("m_clickDelta", m_clickDelta);
}

void UITooltip::OnStart() {
  auto group = Owner()->GetOrAdd<CanvasGroup>();
  group->taps = true;
  group->ignoreParents = true;
  catchesTaps = true;
  Get<Button>()->onClick.Add(*this, &UITooltip::OnClick);
  if (!m_debugShow) return;
  auto shown = NewObject("Shown", Owner());
  shown->Fill();
  auto area = shown->Add<Image>();
  area->color = {0, 1, 0, 0.4f};
  area->catchesTaps = false;
}

void UITooltip::OnClick() {
  if (Time::Real() < m_nextClick) return;
  m_nextClick = Time::Real() + m_clickDelta;
  std::string text = !RawText.empty() ? RawText : !Key.empty() ? Key : "TRY_LATER";
  UIOverlay::ShowFloatingText(text, {.value = Replacement,
                                     .raw = !RawText.empty(),
                                     .anchor = m_useTransform ? Owner() : Ref<SceneObject>(),
                                     .color = color});
}
