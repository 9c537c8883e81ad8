// The members of a clan as a ranked list: the base of another clan's page and of the own clan's.
#pragma once

#include "hosted/ClanData.h"
#include "shell/UITemplateScroller.h"

class UIMemberScroller : public UITemplateScroller {
 public:
  void Open(float delay = 0, const PopupArgs& args = {}) override;  // with a ClanRef, or nothing
  int ItemCount() const override { return int(m_members.size()); }
  void Bind(Fields& f) override;

 protected:
  AnyRecord GetItemData(int index) override;
  void TakeClan(ClanRef clan);  // its members by score; none: an empty clan

  ClanRef m_clanData = std::make_shared<ClanData>();
  std::vector<ClanMember> m_members;

 private:
  bool m_isMyClan = false;  // without an argument it shows the player's
};
