// The form with which a clan is founded, for coins, or changed by its master; and its choice of badges.
#include "data/state/ProgressState.h"
#include "developer/DeveloperMode.h"
#include "engine/Widgets.h"
#include "framework/Unicode.h"
#include "shell/DragContainer.h"
#include "shell/MainManager.h"
#include "shell/UITemplateScroller.h"
#include "social/ClanIconList.h"
#include "social/clans/ClanFee.h"
#include "social/clans/ClanScreens.h"
#include "social/clans/UITabbedWindow.h"
#include "store/CoinStoreOpening.h"

using namespace ClanScreens;

namespace {

struct SelectBadgeOpening {
  Callback<int> onSelected;
};

class UICreateEditClan final : public UIPopupWindow {
 public:
  void Open(float delay, const PopupArgs& args) override;  // with a ClanRef to edit, or nothing
  void Close() override;
  void RequestClosing() override { OnOkButton(); }
  void OnCreate() override;
  void Bind(Fields& f) override;

 private:
  void Refresh();
  void OnBrowseButton();
  void SetBadgeIndex(int index);
  void OnTypeNext();
  void OnMinRequirementNext() { MoveMinRequirement(1); }
  void OnMinRequirementPrev() { MoveMinRequirement(-1); }
  void MoveMinRequirement(int direction);
  void OnTeamNameChanged(const std::string& text);
  void OnTeamDescriptionChanged(const std::string& text) { m_myClan.description = text; }
  void OnApplyButton();
  void OnApplied(bool success);
  void OnOkButton();
  void SendToStore();

  Ref<InputField> m_teamName, m_description;
  Ref<FxLanguage> m_teamType;
  Ref<Text> m_requiredLevel, m_clanCostText;
  Ref<Image> m_clanIcon, m_clanIconBkg;
  Ref<UIPopupWindow> m_selectBadge;
  Ref<CanvasGroup> m_applyButtonGroup;
  Spinner spinner;
  bool m_isEditOnly = false, isApplying = false;
  int m_costToApply = 100;
  ClanData m_myClan;  // a copy: what isn't applied changes nothing
};
const Register<UICreateEditClan> formType;

void UICreateEditClan::Bind(Fields& f) {
  using T = UICreateEditClan;
  UIPopupWindow::Bind(f);
  f("m_isEditOnly", m_isEditOnly)("m_teamName", m_teamName)("m_description", m_description);
  f("m_teamType", m_teamType)("m_requiredLevel", m_requiredLevel)("m_clanCostText", m_clanCostText);
  f("m_clanIcon", m_clanIcon)("m_clanIconBkg", m_clanIconBkg)("m_selectBadge", m_selectBadge);
  f("m_applyButtonGroup", m_applyButtonGroup);
  f("OnBrowseButton", &T::OnBrowseButton)("OnTypeNext", &T::OnTypeNext)("OnApplyButton", &T::OnApplyButton);
  f("OnMinRequirementNext", &T::OnMinRequirementNext)("OnMinRequirementPrev", &T::OnMinRequirementPrev);
  f("OnOkButton", &T::OnOkButton);
}

void UICreateEditClan::OnCreate() {
  m_teamName->limit = ClanData::LongestName;
  m_description->limit = ClanData::LongestDescription;
  m_teamName->onChange.Add(*this, &UICreateEditClan::OnTeamNameChanged);
  m_description->onChange.Add(*this, &UICreateEditClan::OnTeamDescriptionChanged);
}

void UICreateEditClan::Open(float delay, const PopupArgs& args) {
  UIPopupWindow::Open(delay, args);
  if (Gateway()) m_costToApply = Gateway()->ServerRules().ClanCost();
  if (!m_isEditOnly) m_clanCostText->text = std::to_string(m_costToApply);
  if (const auto clan = args.Or<ClanRef>()) m_myClan = *clan;
  Refresh();
}

void UICreateEditClan::Close() {
  spinner.Hide();
  UIPopupWindow::Close();
}

void UICreateEditClan::Refresh() {
  m_teamName->value = m_myClan.name;
  m_description->value = m_myClan.description;
  ClanIconList::Load()->Set(m_myClan.icon, m_clanIcon, m_clanIconBkg);
  m_teamType->SetTagText(m_myClan.isOpen ? "TEAM_TYPE_OPEN" : "TEAM_TYPE_CLOSED");
  m_requiredLevel->text = std::to_string(m_myClan.minRequirement);
  SetUsable(m_applyButtonGroup, !IsBlank(m_myClan.name));
}

// ---- Fields

void UICreateEditClan::OnTeamNameChanged(const std::string& text) {
  m_myClan.name = text;
  SetUsable(m_applyButtonGroup, !IsBlank(text));
}

void UICreateEditClan::OnBrowseButton() {
  ClickSound();
  m_selectBadge->Open(0, SelectBadgeOpening{{*this, &UICreateEditClan::SetBadgeIndex}});
}

void UICreateEditClan::SetBadgeIndex(int index) {
  m_myClan.icon = std::to_string(index);
  Refresh();
}

void UICreateEditClan::OnTypeNext() {
  ClickSound();
  m_myClan.isOpen = !m_myClan.isOpen;
  Refresh();
}

// Nobody can ask more of others than they have reached themselves.
void UICreateEditClan::MoveMinRequirement(int direction) {
  if (!Gateway()) return;
  ClickSound();
  const int step = Gateway()->PlayerLevel() < 50 ? 10 : 50;
  const int level = std::max(0, m_myClan.minRequirement + direction * step);
  if (direction < 0 || level <= progressState.worldLevelId) m_myClan.minRequirement = level;
  Refresh();
}

// ---- Applying

void UICreateEditClan::OnApplyButton() {
  const auto gateway = Gateway();
  if (!gateway || !IsOpen()) return;
  if (isApplying) return spinner.Show();
  ClickSound();
  const bool isFree = m_isEditOnly || DeveloperMode::InTestScene();
  const int price = isFree ? 0 : m_costToApply;
  if (price > 0 && MainManager::coins() < price) return SendToStore();

  // As long as the new clan isn't known the form may be sent again: then the fee waits for the clan's record.
  auto onReply = [price, form = Ref(*this)](bool success) {
    if (success && price > 0 && Gateway()->HasClan()) ClanFee::Pay();
    if (form) form->OnApplied(success);
  };
  isApplying = true;
  spinner.Show();
  if (!m_isEditOnly) ClanFee::Note(price);
  if (m_isEditOnly)
    gateway->EditClan(m_myClan, {*gateway, onReply});
  else
    gateway->CreateClan(m_myClan, {*gateway, onReply});
}

void UICreateEditClan::SendToStore() {
  const auto window = UITabbedWindow::Around(*this);
  window->KeepTab();
  window->Close();
  PopupManager::Instance()->Open(PopupName::CoinStore,
                                 CoinStoreOpening{.tabPath = TabPath::CLANS, .coinsNeeded = m_costToApply});
}

void UICreateEditClan::OnApplied(bool success) {
  isApplying = false;
  spinner.Hide();
  if (!success) return UIOverlay::ShowGenericServerError();  // the form stays, and would cover a window
  if (!IsOpen()) return;
  Close();
  PopupManager::Instance()->Open(PopupName::UIMyClan);
}

void UICreateEditClan::OnOkButton() {
  ClickCloseSound();
  Close();
  PopupManager::Instance()->Open(PopupName::UIMyClan);
}

// ---- Badges

class UISelectBadge final : public UITemplateScroller {
 public:
  void Open(float delay, const PopupArgs& args) override {
    onSelected = args.Or<SelectBadgeOpening>().onSelected;
    badges = ClanIconList::Load();
    m_dragRect->SetEnabled(ItemCount() >= m_minBadgesToEnableScroll);
    UITemplateScroller::Open(delay, args);
  }

  void Select(int index) {
    if (!IsOpen()) return;
    ClickSound();
    Close();
    onSelected(index);
  }

  int ItemCount() const override { return badges ? int(badges->All().size()) : 0; }

  void Bind(Fields& f) override {
    UITemplateScroller::Bind(f);
    f("m_minBadgesToEnableScroll", m_minBadgesToEnableScroll);
  }

 private:
  AnyRecord GetItemData(int index) override { return badges->All().at(std::size_t(index)); }

  std::shared_ptr<const ClanIconList> badges;
  Callback<int> onSelected;
  int m_minBadgesToEnableScroll = 17;
};
const Register<UISelectBadge> pickerType;

class UIClanIconItem final : public ScrollerRow<ClanIconData> {
 public:
  void Show(const ClanIconData& badge, bool) override { badge.Set(m_icon, m_background); }

  // The hidden template is the first sibling.
  void OnSelected() { Owner()->GetInParents<UISelectBadge>()->Select(Owner()->SiblingIndex() - 1); }

  void Bind(Fields& f) override {
    f("m_icon", m_icon)("m_background", m_background)("OnSelected", &UIClanIconItem::OnSelected);
  }

 private:
  Ref<Image> m_icon, m_background;
};
const Register<UIClanIconItem> itemType;

}  // namespace
