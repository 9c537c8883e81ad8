// The page of a clan that the player looks at from outside, with its members and the way in; and the question
// that a member of another clan is asked first.
#include "social/JoinClanOpening.h"
#include "social/clans/ClanScreens.h"
#include "social/clans/UIClanRow.h"
#include "social/clans/UIClanScroller.h"
#include "social/clans/UIMemberScroller.h"
#include "social/clans/UITabbedWindow.h"

using namespace ClanScreens;

namespace {

struct ChangeClanOpening {
  ClanRef oldClan, newClan;
};

class UIJoinClan final : public UIMemberScroller {
 public:
  void Open(float delay, const PopupArgs& args) override;
  void Close() override;
  void CloseX() override;
  void OnJoinButton();
  void Bind(Fields& f) override;

 private:
  void GetClan();
  void ShowClan();
  void OnJoinReply(JoinClanResponse response, bool success);
  void OpenMyClan();
  void OpenChangeClanPopup();
  static void ShowFloatingError() { ShowError("JOIN_ERROR"); }

  Ref<UIClanDetails> m_details;
  Ref<SceneObject> m_connectionError;
  Ref<UIPopupWindow> m_changeClanPopup;
  Ref<CanvasGroup> m_buttonGroup;
  PopupName m_fallback = PopupName::NONE;
  bool loaded = false;  // the record is more than an id
};
const Register<UIJoinClan> joinType;

void UIJoinClan::Bind(Fields& f) {
  UIMemberScroller::Bind(f);
  f("m_details", m_details)("m_connectionError", m_connectionError)("m_buttonGroup", m_buttonGroup);
  f("m_changeClanPopup", m_changeClanPopup);
  f("OnJoinButton", &UIJoinClan::OnJoinButton)("OnTryAgainButton", &UIJoinClan::GetClan);
}

void UIJoinClan::Open(float delay, const PopupArgs& args) {
  const auto opening = args.Or<JoinClanOpening>();
  m_fallback = opening.returnTo;
  m_clanData = std::make_shared<ClanData>();
  m_clanData->id = opening.clanId;
  loaded = false;
  UIMemberScroller::Open(delay, {});
  ShowClan();
  GetClan();
}

void UIJoinClan::GetClan() {
  m_connectionError->SetActive(false);
  if (!Gateway() || m_clanData->id.empty()) return;
  auto onReply = [this, id = m_clanData->id](ClanRef clan, bool success) {
    UIOverlay::HideSpinWheel();
    if (id != m_clanData->id) return;  // the page shows another clan by now
    loaded = success && clan;
    m_connectionError->SetActive(!loaded);
    if (loaded) TakeClan(clan);
    ShowClan();
  };
  UIOverlay::ShowSpinWheel();
  Gateway()->GetClan(m_clanData->id, {*this, onReply});
}

void UIJoinClan::ShowClan() {
  m_details->Show(m_clanData);
  SetUsable(m_buttonGroup, loaded && !IsOwnClan(m_clanData->id) && m_clanData->memberCount < MAX_MEMBERS);
  Refresh();
}

void UIJoinClan::OnJoinButton() {
  if (!Gateway() || !IsOpen()) return;
  ClickSound();
  if (Gateway()->HasClan()) return OpenChangeClanPopup();
  UIOverlay::ShowSpinWheel();
  Gateway()->JoinClan(m_clanData->id, {*this, &UIJoinClan::OnJoinReply});
}

void UIJoinClan::OnJoinReply(JoinClanResponse response, bool success) {
  using enum JoinClanResponse;
  UIOverlay::HideSpinWheel();
  if (response == Joined || response == AlreadyJoined) return OpenMyClan();
  if (response == Pending || response == AlreadyPending) {
    UIOverlay::ShowFloatingText("REQUEST_SENT");
    return Close();
  }
  if (success) return CloseX();
  if (response == AlreadyHasClan) return OpenChangeClanPopup();
  if (response != None) CloseX();  // refused: another try won't help
  ShowFloatingError();
}

void UIJoinClan::OpenMyClan() {
  UIClanScroller::m_nextSearch = 0;
  auto open = [this] {
    UIOverlay::HideSpinWheel();
    Close();
    PopupManager::Instance()->Open(PopupName::UIMyClan);
  };
  if (IsOwnClan(m_clanData->id)) return open();
  UIOverlay::ShowSpinWheel();
  Gateway()->GetMyClan({*this, open});
}

// Nobody gives up a clan for one that is known to refuse them.
void UIJoinClan::OpenChangeClanPopup() {
  const ClanData& other = *m_clanData;
  const bool refuses =
      other.memberCount >= MAX_MEMBERS || other.quarantine || Gateway()->PlayerLevel() < other.minRequirement;
  if (!m_changeClanPopup || !OwnClan() || refuses) return ShowFloatingError();
  if (IsOpen()) m_changeClanPopup->Open(0, ChangeClanOpening{OwnClan(), m_clanData});
}

void UIJoinClan::CloseX() {
  if (!IsOpen()) return;
  UIMemberScroller::CloseX();
  if (m_fallback == PopupName::NONE) return;
  const auto popups = PopupManager::Instance();
  if (auto window = popups->GetPopup<UITabbedWindow>(m_fallback)) window->KeepTab();
  popups->Open(m_fallback);
}

void UIJoinClan::Close() {
  if (m_changeClanPopup) m_changeClanPopup->Close();
  UIMemberScroller::Close();
}

class UIChangeClan final : public UIPopupWindow {
 public:
  void Open(float delay, const PopupArgs& args) override {
    UIPopupWindow::Open(delay, args);
    const auto [oldClan, newClan] = args.Or<ChangeClanOpening>();
    m_oldClanDetails->Show(oldClan);
    m_newClanDetails->Show(newClan);
    question->SetTagText(newClan && !newClan->isOpen ? "CLAN_CHANGE_CLOSED_INFO" : "CLAN_CHANGE_INFO");
  }

  void OnConfirmButton() {
    if (!Gateway() || !IsOpen()) return;
    if (!Gateway()->HasClan()) return OnLeft(true);
    ClickSound();
    UIOverlay::ShowSpinWheel();
    Gateway()->LeaveClan({*this, &UIChangeClan::OnLeft});
  }

  void Bind(Fields& f) override {
    UIPopupWindow::Bind(f);
    f("m_oldClanDetails", m_oldClanDetails)("m_newClanDetails", m_newClanDetails)("question", question);
    f("OnConfirmButton", &UIChangeClan::OnConfirmButton);
  }

 private:
  void OnLeft(bool success) {
    UIOverlay::HideSpinWheel();
    if (!success) return UIOverlay::ShowGenericServerError();
    Close();
    UIClanScroller::m_nextSearch = 0;
    Owner()->GetInParents<UIJoinClan>()->OnJoinButton();
  }

  Ref<UIClanRow> m_oldClanDetails, m_newClanDetails;
  Ref<FxLanguage> question;
};
const Register<UIChangeClan> changeType;

}  // namespace
