#include "social/clans/UIClanRow.h"

#include "social/ClanIconList.h"
#include "social/JoinClanOpening.h"
#include "social/clans/ClanScreens.h"

using namespace ClanScreens;

static const Register<UIClanRow> rowType;
static const Register<UIClanDetails> detailsType;

void UIClanRow::Bind(Fields& f) {
  f("m_teamName", m_teamName)("m_memberCount", m_memberCount)("m_teamBadge", m_teamBadge);
  f("m_badgeBkg", m_badgeBkg)("m_highlight", m_highlight)("m_buttonGroup", m_buttonGroup);
  f("m_parentType", m_parentType)("closedMark", closedMark)("OnJoinButton", &UIClanRow::OnJoinButton);
}

void UIClanRow::Show(const ClanRef& clan, bool) {
  if (!clan) return;
  m_data = clan;
  if (m_highlight) m_highlight->SetEnabled(IsOwnClan(clan->id));
  ShowWritten(m_teamName, clan->name);
  ShowWritten(m_memberCount, fmt::format("{} / {}", clan->memberCount, MAX_MEMBERS));
  if (closedMark) closedMark->SetActive(!clan->isOpen);
  SetUsable(m_buttonGroup, clan->memberCount < MAX_MEMBERS);
  if (auto badges = ClanIconList::Load()) badges->Set(clan->icon, m_teamBadge, m_badgeBkg);
}

void UIClanRow::OnJoinButton() {
  if (!m_data || m_data->memberCount >= MAX_MEMBERS || !Gateway()) return;
  StackableWindow::ClickSound();
  const auto popups = PopupManager::Instance();
  const JoinClanOpening opening{.clanId = m_data->id, .returnTo = m_parentType};
  if (popups->GetPopupExists(m_parentType)) popups->GetPopup(m_parentType)->Close();
  popups->Open(PopupName::UIJoinClan, opening);
}

void UIClanDetails::Bind(Fields& f) {
  UIClanRow::Bind(f);
  f("m_description", m_description)("m_teamScore", m_teamScore)("m_weeklyHelps", m_weeklyHelps);
  f("m_requiredLevel", m_requiredLevel)("m_teamType", m_teamType);
}

void UIClanDetails::Show(const ClanRef& clan, bool isResults) {
  if (!clan) return;
  UIClanRow::Show(clan, isResults);
  ShowWritten(m_description, clan->description);
  ShowWritten(m_teamScore, std::to_string(clan->score));
  ShowWritten(m_weeklyHelps, std::to_string(clan->weeklyHelps));
  ShowWritten(m_requiredLevel, std::to_string(clan->minRequirement));
  if (m_teamType) m_teamType->SetTagText(clan->isOpen ? "TEAM_TYPE_OPEN" : "TEAM_TYPE_CLOSED");
}
