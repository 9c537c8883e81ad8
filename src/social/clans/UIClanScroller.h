// The list of clans to join, fetched at most once a minute. The search by name derives from it.
#pragma once

#include "shell/UITemplateScroller.h"
#include "social/clans/ClanScreens.h"

class UIClanScroller : public UITemplateScroller {
 public:
  static constexpr double SEARCH_DELTA_TIME = 60;
  static inline double m_nextSearch = 0;  // real seconds; 0: the next opening fetches

  void Open(float delay = 0, const PopupArgs& args = {}) override;
  void Close() override;
  void GetClanList();
  void OnTryAgainButton();
  int ItemCount() const override { return int(m_clans.size()); }
  void Bind(Fields& f) override;

 protected:
  AnyRecord GetItemData(int index) override { return m_clans.at(std::size_t(index)); }
  void Clear();

  std::string m_nameFilter;

 private:
  void OnClanList(const std::vector<ClanRef>& clans, bool success);

  std::vector<ClanRef> m_clans;
  Ref<SceneObject> m_noClansFound, tryAgain;
  ClanScreens::Spinner spinner;
  int wanted = 0;  // counts the lists asked for and given up: only the latest is shown
  bool m_searchOnOpen = false;
};
