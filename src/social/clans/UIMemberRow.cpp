// One member of a clan: a leaderboard row with the role and the lives given. In the own clan a tap offers
// those who lead it to throw a plain member out.
#include "social/UILeaderboardRow.h"
#include "social/clans/ClanScreens.h"
#include "social/clans/UIMyTeamScroller.h"

namespace {

class UIMemberRow final : public UILeaderboardRow {
 public:
  void Show(const LeaderboardRowData& data, bool isResults) override {
    UILeaderboardRow::Show(data, isResults);
    m_roleEnum = ClanRole(data.score3);
    m_masterIcon->SetEnabled(m_roleEnum == ClanRole::ClanMaster);
    m_promotedIcon->SetEnabled(m_roleEnum == ClanRole::Promoted);
    m_helps->text = std::to_string(data.score2);
    m_helpsRoot->SetActive(data.score2 > 0);
    const auto tag = GetTagForRole(m_roleEnum);
    tag.empty() ? m_role->SetText("") : m_role->SetTagText(tag);
    m_playerNameText->Owner()->position.y = tag.empty() ? 0 : NameOverRole;
    OpenRowOptions(false, {});
  }

  static std::string_view GetTagForRole(ClanRole role) {
    return role == ClanRole::Promoted ? "CLAN_PROMOTED" : role == ClanRole::ClanMaster ? "CLAN_MASTER" : "";
  }

  void OpenRowOptions(bool state, const PopupArgs& args) override {
    const auto* viewer = args.As<ClanMember>();
    const bool mayKick = viewer && m_data && viewer->id != m_data->id && viewer->role >= ClanRole::Promoted &&
                         m_roleEnum < ClanRole::Promoted;
    UILeaderboardRow::OpenRowOptions(state && mayKick, args);
  }

  void OnKickButton() {
    OpenRowOptions(false, {});
    const auto list = Owner()->GetInParents<UIMyTeamScroller>();
    if (list && m_data) list->OpenKickConfirm(m_data->name, m_data->id);
  }

  void Bind(Fields& f) override {
    UILeaderboardRow::Bind(f);
    f("m_masterIcon", m_masterIcon)("m_promotedIcon", m_promotedIcon)("m_role", m_role);
    f("m_helps", m_helps)("m_helpsRoot", m_helpsRoot)("OnKickButton", &UIMemberRow::OnKickButton);
  }

 private:
  static constexpr float NameOverRole = 0.2f;

  Ref<Image> m_masterIcon, m_promotedIcon;
  Ref<FxLanguage> m_role;
  Ref<Text> m_helps;
  Ref<SceneObject> m_helpsRoot;
  ClanRole m_roleEnum = ClanRole::None;
};
const Register<UIMemberRow> type;

}  // namespace
