// A window with a row of tabs, each of which opens one page: a popup inside it that neither stacks nor hides
// the map's buttons. It opens on the last page that has news, else on its default tab.
//
//   <UIClan title="#Panel/Title/Label"><tabs toggle="#SearchTab" page="#Search" title="CLAN_SEARCH"/>…
#pragma once

#include "shell/UIPopupWindow.h"

class FxLanguage;
class Toggle;

// A page that may have something for the player to do or to read.
class IPageWithNews {
 public:
  virtual ~IPageWithNews() = default;
  virtual bool HasNews() const = 0;
  virtual bool IsWorthOpening() const { return HasNews(); }
};

class UITabbedWindow : public UIPopupWindow {
 public:
  void Open(float delay = 0, const PopupArgs& args = {}) override;  // when open already: to its default tab
  void Close() override;
  // It makes way for another window, and comes back on the tab that it has now.
  void KeepTab() { keepsTab = true; }
  static Ref<UITabbedWindow> Around(const Component& page);  // the outermost; none for a page by itself

  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  struct Tab {
    Ref<Toggle> toggle;
    Ref<UIPopupWindow> page;
    Ref<SceneObject> dot;  // optional, for a page with news: marks them
    std::string title;     // a text's key
    Ref<IPageWithNews> News() const { return page->Get<IPageWithNews>(); }  // may be none
    void Bind(Fields& f);
  };

  void OnTab(int index);
  void ShowTab(int index);
  int TabWithNews() const;

  std::vector<Tab> tabs;
  Ref<FxLanguage> title;  // optional: names the page
  int m_defaultTab = 0, shown = 0;
  bool keepsTab = false;
};
