// A clan at a glance: badge, name and number of members, as a row of a list or the head of a page.
// UIClanDetails adds what else there is to know. Every label and image may be missing from a template.
#pragma once

#include "hosted/ClanData.h"
#include "shell/UITemplateScroller.h"

class CanvasGroup;
class FxLanguage;
class Image;
class Text;

class UIClanRow : public ScrollerRow<ClanRef> {
 public:
  void Show(const ClanRef& clan, bool isResults = false) override;
  void OnJoinButton();  // opens the clan's page
  void Bind(Fields& f) override;

 private:
  Ref<Text> m_teamName, m_memberCount;
  Ref<Image> m_teamBadge, m_badgeBkg, m_highlight;
  Ref<CanvasGroup> m_buttonGroup;
  Ref<SceneObject> closedMark;  // one has to ask
  PopupName m_parentType = PopupName::UIClan;
  ClanRef m_data;
};

class UIClanDetails final : public UIClanRow {
 public:
  void Show(const ClanRef& clan, bool isResults = false) override;
  void Bind(Fields& f) override;

 private:
  Ref<Text> m_description, m_teamScore, m_weeklyHelps, m_requiredLevel;
  Ref<FxLanguage> m_teamType;
};
