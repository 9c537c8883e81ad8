// The members' page of the own clan. Its button leads the master to the clan's settings, and everybody else
// to its details; a tap on a member may offer to throw them out. It follows the gateway's record while it is
// open.
#pragma once

#include "social/clans/UIMemberScroller.h"

class FxLanguage;
class UIClanRow;

class UIMyTeamScroller final : public UIMemberScroller {
 public:
  void Open(float delay = 0, const PopupArgs& args = {}) override;
  void Close() override;
  bool GetIsPlayerClanMaster() const { return m_member.role == ClanRole::ClanMaster; }
  void OnInfoButton();
  void OnDetailsButton();  // for the master too, who may also leave
  void OpenKickConfirm(const std::string& memberName, const std::string& memberId);
  void Bind(Fields& f) override;

 private:
  void OpenRowOptions(Ref<IScrollerRow> targetRow) override { targetRow->OpenRowOptions(true, m_member); }
  void OnClanChanged();
  void ShowHead();

  Ref<UIClanRow> m_details;
  Ref<FxLanguage> m_infoText;
  Ref<UIPopupWindow> m_editClan, m_fullDetails, m_kickConfirm;
  ClanMember m_member;  // the player
};
