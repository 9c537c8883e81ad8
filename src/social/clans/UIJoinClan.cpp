// The page of a clan that the player looks at from outside, with its members and the way in; and the question
// that a member of another clan is asked first.
#include "social/JoinClanOpening.h"
#include "social/clans/ClanFee.h"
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
  void Join(const std::string& clanId);  // also when the page has closed since the player asked for it
  void Bind(Fields& f) override;

 private:
  void GetClan();
  void ShowClan();
  bool Shows(const std::string& clanId) const { return IsOpen() && m_clanData->id == clanId; }
  void OnJoinReply(const std::string& clanId, JoinClanResponse response, bool success);
  void OpenMyClan();
  void OpenChangeClanPopup();
  static void ShowFloatingError() { ShowError("JOIN_ERROR"); }

  Ref<UIClanDetails> m_details;
  Ref<SceneObject> m_connectionError;
  Ref<UIPopupWindow> m_changeClanPopup;
  Ref<CanvasGroup> m_buttonGroup;
  Spinner spinner;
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
    if (!Shows(id)) return;
    spinner.Hide();
    loaded = success && clan;
    m_connectionError->SetActive(!loaded);
    if (loaded) TakeClan(clan);
    ShowClan();
  };
  spinner.Show();
  Gateway()->GetClan(m_clanData->id, {*this, onReply});
}

void UIJoinClan::ShowClan() {
  m_details->Show(m_clanData);
  SetUsable(m_buttonGroup, loaded && !IsOwnClan(m_clanData->id) && m_clanData->memberCount < MAX_MEMBERS);
  Refresh();
}

// Also by a member of another clan: the backend tells whether this one would take them, before they are asked
// to leave their own.
void UIJoinClan::OnJoinButton() {
  if (!Gateway() || !IsOpen()) return;
  ClickSound();
  Join(m_clanData->id);
}

void UIJoinClan::Join(const std::string& clanId) {
  auto onReply = [this, clanId](JoinClanResponse response, bool success) {
    OnJoinReply(clanId, response, success);
  };
  if (Shows(clanId)) spinner.Show();
  Gateway()->JoinClan(clanId, {*this, onReply});
}

// A player who has left the page hears the outcome, and stays where they are.
void UIJoinClan::OnJoinReply(const std::string& clanId, JoinClanResponse response, bool success) {
  using enum JoinClanResponse;
  const bool joined = response == Joined || response == AlreadyJoined;
  const bool pending = response == Pending || response == AlreadyPending;
  if (joined || pending) ClanFee::Drop();
  if (joined) UIClanScroller::m_nextSearch = 0;
  if (pending) UIOverlay::ShowFloatingText("REQUEST_SENT");
  if (!Shows(clanId)) {
    if (!joined && !pending && !success && response != AlreadyHasClan) ShowFloatingError();
    return;
  }
  spinner.Hide();
  if (joined) return OpenMyClan();
  if (pending) return Close();
  if (success) return CloseX();
  if (response == AlreadyHasClan) return OpenChangeClanPopup();
  if (response != None) CloseX();  // refused: another try won't help
  ShowFloatingError();
}

void UIJoinClan::OpenMyClan() {
  auto open = [this, id = m_clanData->id] {
    if (!Shows(id)) return;
    Close();
    PopupManager::Instance()->Open(PopupName::UIMyClan);
  };
  if (IsOwnClan(m_clanData->id)) return open();
  spinner.Show();
  Gateway()->GetMyClan({*this, open});
}

// Nobody gives up a clan for one that is known to refuse them.
void UIJoinClan::OpenChangeClanPopup() {
  const ClanData& other = *m_clanData;
  const bool refuses =
      other.memberCount >= MAX_MEMBERS || other.quarantine || Gateway()->PlayerLevel() < other.minRequirement;
  if (!m_changeClanPopup || !OwnClan() || refuses) return ShowFloatingError();
  m_changeClanPopup->Open(0, ChangeClanOpening{OwnClan(), m_clanData});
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
  spinner.Hide();
  if (m_changeClanPopup) m_changeClanPopup->Close();
  UIMemberScroller::Close();
}

class UIChangeClan final : public UIPopupWindow {
 public:
  void Open(float delay, const PopupArgs& args) override {
    UIPopupWindow::Open(delay, args);
    const auto [oldClan, newClan] = args.Or<ChangeClanOpening>();
    m_newClan = newClan;
    m_oldClanDetails->Show(oldClan);
    m_newClanDetails->Show(newClan);
    question->SetTagText(newClan && !newClan->isOpen ? "CLAN_CHANGE_CLOSED_INFO" : "CLAN_CHANGE_INFO");
  }

  void Close() override {
    spinner.Hide();
    UIPopupWindow::Close();
  }

  void OnConfirmButton() {
    if (!Gateway() || !IsOpen() || !m_newClan) return;
    ClickSound();
    auto onLeft = [this, id = m_newClan->id](bool success) { OnLeft(id, success); };
    if (!Gateway()->HasClan()) return onLeft(true);
    spinner.Show();
    Gateway()->LeaveClan({*this, onLeft});
  }

  void Bind(Fields& f) override {
    UIPopupWindow::Bind(f);
    f("m_oldClanDetails", m_oldClanDetails)("m_newClanDetails", m_newClanDetails)("question", question);
    f("OnConfirmButton", &UIChangeClan::OnConfirmButton);
  }

 private:
  // Also when the window was closed meanwhile, or the player would be left without any clan.
  void OnLeft(const std::string& newClanId, bool success) {
    spinner.Hide();
    if (!success) return UIOverlay::ShowGenericServerError();
    Close();
    UIClanScroller::m_nextSearch = 0;
    Owner()->GetInParents<UIJoinClan>()->Join(newClanId);
  }

  Ref<UIClanRow> m_oldClanDetails, m_newClanDetails;
  Ref<FxLanguage> question;
  ClanRef m_newClan;
  Spinner spinner;
};
const Register<UIChangeClan> changeType;

}  // namespace
