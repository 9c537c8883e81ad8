#include "social/UILeaderboard.h"

#include "shell/DragContainer.h"

static const Register<UILeaderboard> type;

void UILeaderboard::Bind(Fields& f) {
  UIDockableScroller::Bind(f);
  f("m_ellipsis", m_ellipsis);
}

void UILeaderboard::Open(float delay, const PopupArgs& args) {
  UIDockableScroller::Open(delay, args);
  ResetScrollerPosition();
}

void UILeaderboard::ResetScrollerPosition() {
  if (!m_dragRect) return;
  m_dragRect->Reset();
  CheckDockableVisibility();
}

void UILeaderboard::SetLeaderboardData(const LeaderboardRows& list, bool success) {
  if (!success) return;
  m_leaderboard = list;
  Refresh();
}

AnyRecord UILeaderboard::GetItemData(int index) {
  if (index < 0 || index >= ItemCount()) return {};
  auto& row = m_leaderboard[std::size_t(index)];
  if (row.isYou && !row.IsClan() && !m_displayName.empty()) row.name = m_displayName;
  return row;
}

void UILeaderboard::RefreshScroller() {
  UIDockableScroller::RefreshScroller();
  if (m_ellipsis) PlaceEllipsis();
}

// Before the first row whose rank doesn't follow the one above it.
void UILeaderboard::PlaceEllipsis() {
  Ref<SceneObject> afterGap;
  std::int64_t previous = 0;
  for (std::size_t i = 0; i < std::min(m_leaderboard.size(), m_rows.size()) && !afterGap; i++) {
    const std::int64_t rank = m_leaderboard[i].rank;
    if (rank > previous && rank - 1 > previous) afterGap = m_rows[i]->RowObject();
    previous = rank;
  }
  if (afterGap) {
    m_ellipsis->SetLast();
    m_ellipsis->SetSiblingIndex(afterGap->SiblingIndex());
  }
  m_ellipsis->SetActive(bool(afterGap));
  RefreshLayout();
}
