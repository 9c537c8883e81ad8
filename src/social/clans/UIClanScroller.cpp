#include "social/clans/UIClanScroller.h"

#include "engine/Time.h"
#include "engine/Widgets.h"
#include "framework/PerGame.h"
#include "shell/DragContainer.h"

using namespace ClanScreens;

static const Register<UIClanScroller> type;
static const PerGame renewed(UIClanScroller::m_nextSearch);

void UIClanScroller::Bind(Fields& f) {
  UITemplateScroller::Bind(f);
  f("m_noClansFound", m_noClansFound)("tryAgain", tryAgain)("m_searchOnOpen", m_searchOnOpen);
  f("OnTryAgainButton", &UIClanScroller::OnTryAgainButton);
}

void UIClanScroller::Open(float delay, const PopupArgs& args) {
  m_nameFilter.clear();
  if (m_searchOnOpen && Time::Real() >= m_nextSearch) {
    Clear();
    m_nextSearch = Time::Real() + SEARCH_DELTA_TIME;
    GetClanList();
  }
  UITemplateScroller::Open(delay, args);
}

void UIClanScroller::Close() {
  spinner.Hide();
  UITemplateScroller::Close();
}

void UIClanScroller::Clear() {
  wanted++;
  m_clans.clear();
  m_noClansFound->SetActive(false);
  tryAgain->SetActive(false);
}

void UIClanScroller::GetClanList() {
  m_noClansFound->SetActive(false);
  tryAgain->SetActive(false);
  if (!Gateway()) return;
  auto onReply = [this, asked = ++wanted](const std::vector<ClanRef>& clans, bool success) {
    if (asked == wanted) OnClanList(clans, success);
  };
  spinner.Show();
  Gateway()->ListClans(m_nameFilter, {*this, onReply});
}

void UIClanScroller::OnClanList(const std::vector<ClanRef>& clans, bool success) {
  spinner.Hide();
  tryAgain->SetActive(!success);
  if (!success) return;
  m_noClansFound->SetActive(clans.empty());
  m_clans = clans;
  m_dragRect->Reset();
  Refresh();
}

void UIClanScroller::OnTryAgainButton() {
  ClickSound();
  GetClanList();
}

namespace {

class UIClanSearchScroller final : public UIClanScroller {
 public:
  void Open(float delay, const PopupArgs& args) override {
    Clear();
    m_searchInput->value.clear();
    OnSearchStringUpdated({});
    UIClanScroller::Open(delay, args);
    m_searchInput->Focus();
  }

  void OnSearchStringUpdated(const std::string& text) {
    m_nameFilter = text;
    SetUsable(m_searchButtonGroup, !text.empty());
  }

  void OnSearchButton() {
    ClickSound();
    m_nameFilter = m_searchInput->value;
    GetClanList();
  }

  void OnCreate() override {
    UIClanScroller::OnCreate();
    m_searchInput->limit = ClanData::LongestName;
    m_searchInput->onChange.Add(*this, &UIClanSearchScroller::OnSearchStringUpdated);
    m_searchInput->onEnd.Add(*this, [this] {
      const bool byReturnKey = Input::Touches().empty();
      if (byReturnKey && !m_nameFilter.empty()) OnSearchButton();
    });
  }

  void Bind(Fields& f) override {
    UIClanScroller::Bind(f);
    f("m_searchButtonGroup", m_searchButtonGroup)("m_searchInput", m_searchInput);
    f("OnSearchButton", &UIClanSearchScroller::OnSearchButton);
  }

 private:
  Ref<CanvasGroup> m_searchButtonGroup;
  Ref<InputField> m_searchInput;
};
const Register<UIClanSearchScroller> searchType;

}  // namespace
