#include "social/clans/UIMyTeamScroller.h"

#include "social/clans/ClanScreens.h"
#include "social/clans/UIClanRow.h"
#include "social/clans/UIClanScroller.h"
#include "social/clans/UITabbedWindow.h"

using namespace ClanScreens;

namespace {

struct KickOpening {
  std::string name, id;
};

}  // namespace

static const Register<UIMyTeamScroller> type;

void UIMyTeamScroller::Bind(Fields& f) {
  UIMemberScroller::Bind(f);
  f("m_details", m_details)("m_infoText", m_infoText)("m_editClan", m_editClan);
  f("m_fullDetails", m_fullDetails)("m_kickConfirm", m_kickConfirm);
  f("OnInfoButton", &UIMyTeamScroller::OnInfoButton)("OnDetailsButton", &UIMyTeamScroller::OnDetailsButton);
}

void UIMyTeamScroller::Open(float delay, const PopupArgs& args) {
  Close();
  UIMemberScroller::Open(delay, args);
  ShowHead();
  if (Gateway()) Gateway()->OnClanChanged.Add(*this, &UIMyTeamScroller::OnClanChanged);
}

void UIMyTeamScroller::Close() {
  if (Gateway()) Gateway()->OnClanChanged.RemoveOwner(*this);
  m_editClan->Close();
  m_fullDetails->Close();
  UIMemberScroller::Close();
}

void UIMyTeamScroller::OnClanChanged() {
  TakeClan(OwnClan());
  Refresh();
  ShowHead();
}

void UIMyTeamScroller::ShowHead() {
  m_member = MemberRecord(*m_clanData);
  m_details->Show(m_clanData);
  m_infoText->SetTagText(GetIsPlayerClanMaster() ? "EDIT_BUTTON" : "INFO_BUTTON");
}

void UIMyTeamScroller::OnInfoButton() {
  if (!GetIsPlayerClanMaster()) return OnDetailsButton();
  ClickSound();
  Close();
  m_editClan->Open(0, m_clanData);
}

void UIMyTeamScroller::OnDetailsButton() {
  if (m_members.empty()) return;
  ClickSound();
  m_fullDetails->Open();
}

void UIMyTeamScroller::OpenKickConfirm(const std::string& memberName, const std::string& memberId) {
  ClickSound();
  m_kickConfirm->Open(0, KickOpening{memberName, memberId});
}

// ---- The small windows over it

namespace {

class UIFullClanDetails final : public UIPopupWindow {
 public:
  void Open(float delay, const PopupArgs& args) override {
    UIPopupWindow::Open(delay, args);
    m_details->Show(OwnClan());
  }

  void OnLeaveButton() {
    ClickSound();
    m_leaveConfirmationWindow->Open();
    Close();
  }

  void Bind(Fields& f) override {
    UIPopupWindow::Bind(f);
    f("m_details", m_details)("m_leaveConfirmationWindow", m_leaveConfirmationWindow);
    f("OnLeaveButton", &UIFullClanDetails::OnLeaveButton);
  }

 private:
  Ref<UIClanDetails> m_details;
  Ref<UIPopupWindow> m_leaveConfirmationWindow;
};
const Register<UIFullClanDetails> detailsType;

// A question whose yes is one request; it is busy until the answer is there, and closes then.
class UIConfirmation : public UIPopupWindow {
 public:
  void OnConfirmButton() {
    if (!Gateway() || !IsOpen() || m_spinWheel->ActiveSelf()) return;
    ClickSound();
    m_spinWheel->SetActive(true);
    Send({*this, &UIConfirmation::OnAnswer});
  }

  void Bind(Fields& f) override {
    UIPopupWindow::Bind(f);
    f("m_spinWheel", m_spinWheel)("OnConfirmButton", &UIConfirmation::OnConfirmButton);
  }

 protected:
  virtual void Send(Callback<bool> done) = 0;
  virtual void OnAnswer(bool success) {
    m_spinWheel->SetActive(false);
    Close();
    if (!success) UIOverlay::ShowGenericServerError();
  }

 private:
  Ref<SceneObject> m_spinWheel;
};

class UIKickConfirmation final : public UIConfirmation {
 public:
  void Open(float delay, const PopupArgs& args) override {
    UIConfirmation::Open(delay, args);
    const auto member = args.Or<KickOpening>();
    m_id = member.id;
    m_description->SetTagTextAndValue("KICK_DESC",
                                      fmt::format("<color=red>{}</color>", InSentence(member.name)));
  }

  void Bind(Fields& f) override {
    UIConfirmation::Bind(f);
    f("m_description", m_description);
  }

 private:
  void Send(Callback<bool> done) override { Gateway()->KickFromClan(m_id, done); }

  Ref<FxLanguage> m_description;
  std::string m_id;
};
const Register<UIKickConfirmation> kickType;

class UILeaveConfirmation final : public UIConfirmation {
  void Send(Callback<bool> done) override { Gateway()->LeaveClan(done); }

  void OnAnswer(bool success) override {
    UIConfirmation::OnAnswer(success);
    UIClanScroller::m_nextSearch = 0;
    if (success) UITabbedWindow::Around(*this)->Close();
  }
};
const Register<UILeaveConfirmation> leaveType;

}  // namespace
