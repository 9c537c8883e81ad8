// A row of a star tournament's board: beside what every ranked row shows, the coins that its place earns and
// whether it leads up or down.
#include "engine/Text.h"
#include "engine/Widgets.h"
#include "events/IStarTournamentManager.h"
#include "framework/ServiceLocator.h"
#include "fx/AtlasGUI2.h"
#include "social/UILeaderboardRow.h"

namespace {

Color TabColor(std::int64_t rank) {
  constexpr std::uint32_t ByRank[] = {0x0090FF, 0xFF0000, 0xED00FF, 0x8260FF, 0x0090FF,
                                      0x0090FF, 0x00C0FF, 0x00C0FF, 0x00C0FF, 0x7FE4FF};
  return Color::Hex(ByRank[std::clamp<std::int64_t>(rank, 0, std::ssize(ByRank) - 1)]);
}

class UITournamentRow final : public UILeaderboardRow {
 public:
  void Show(const LeaderboardRowData& data, bool isResults) override {
    LeaderboardRowData shown = data;
    if (shown.score1 < INT32_MAX) shown.score1++;  // the board counts levels from 0
    UILeaderboardRow::Show(shown, isResults);

    m_rewardRoot->SetActive(data.reward > 0);
    m_rewardText->text = std::to_string(data.reward);
    m_rewardIcon->sprite = AtlasGUI2::GetTournamentPrizeSprite(int(data.rank));
    m_rewardTabColor->color = TabColor(data.rank);

    using enum StarTournamentResultState;
    const auto& board =
        isResults ? tournament->previousLeaderboardRowData() : tournament->leaderboardRowData();
    const StarTournamentResultState result = config->ResultOf(data.rank, std::ssize(board));
    m_upArrow->SetActive(result == PROMOTED);
    m_middle->SetActive(result == NO_CHANGE);
    m_downArrow->SetActive(result == DEMOTED);
  }

  void Bind(Fields& f) override {
    UILeaderboardRow::Bind(f);
    f("m_rewardText", m_rewardText)("m_rewardRoot", m_rewardRoot)("m_rewardIcon", m_rewardIcon);
    f("m_rewardTabColor", m_rewardTabColor);
    f("m_upArrow", m_upArrow)("m_middle", m_middle)("m_downArrow", m_downArrow);
  }

 private:
  Ref<Text> m_rewardText;
  Ref<Image> m_rewardIcon, m_rewardTabColor;
  Ref<SceneObject> m_rewardRoot, m_upArrow, m_middle, m_downArrow;
  LazySLV<IStarTournamentManager> tournament;
  LazySLV<IStarTournamentConfig> config;
};
const Register<UITournamentRow> type;

}  // namespace
