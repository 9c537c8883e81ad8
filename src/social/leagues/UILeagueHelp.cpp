// Explains the player's league: its first three prizes, and the ways up and down. The star tournament's
// window opens it, and its cross leads back there.
#include "engine/Text.h"
#include "fx/FxLanguage.h"
#include "hosted/GameSparksManager.h"
#include "shell/PopupManager.h"
#include "social/LeagueHelpOpening.h"

namespace {

class UILeagueHelp final : public UIPopupWindow {
 public:
  void Open(float delay, const PopupArgs& args) override {
    UIPopupWindow::Open(delay, args);
    if (const auto* league = args.As<LeagueHelpOpening>())
      Show(*league);
    else if (const auto gateway = GameSparksManager::Instance();
             gateway && gateway->ServerRules().LeagueCount())
      Show(HostedLeague(*gateway));
  }

  void CloseX() override {
    if (!IsOpen()) return;
    UIPopupWindow::CloseX();
    PopupManager::Instance()->Open(PopupName::UITournament);
  }

  void Bind(Fields& f) override {
    UIPopupWindow::Bind(f);
    f("m_trophyImage", m_trophyImage)("m_leagueName", m_leagueName)("m_amountReward1", m_amountReward1);
    f("m_amountReward2", m_amountReward2)("m_amountReward3", m_amountReward3);
    f("m_ascendTab", m_ascendTab)("m_descendTab", m_descendTab);
  }

 private:
  static LeagueHelpOpening HostedLeague(GameSparksManager& gateway) {
    const LeagueData& league = gateway.League();
    const int index = gateway.LeagueIndex();
    return {.nameKey = league.NameKey(),
            .trophy = league.Sprite(),
            .tint = league.Tint(),
            .coins = {league.GetRewardForRank(1), league.GetRewardForRank(2), league.GetRewardForRank(3)},
            .leadsUp = index == 0 || index != gateway.ServerRules().LeagueCount() - 1,
            .leadsDown = index != 0};
  }

  void Show(const LeagueHelpOpening& league) {
    if (league.trophy) m_trophyImage->sprite = league.trophy;
    m_trophyImage->color = league.tint;
    m_leagueName->SetTagText(league.nameKey);
    std::size_t place = 0;
    for (auto& label : {m_amountReward1, m_amountReward2, m_amountReward3})
      label->text = std::to_string(league.coins[place++]);
    m_ascendTab->SetActive(league.leadsUp);
    m_descendTab->SetActive(league.leadsDown);
  }

  Ref<Image> m_trophyImage;
  Ref<FxLanguage> m_leagueName;
  Ref<Text> m_amountReward1, m_amountReward2, m_amountReward3;
  Ref<SceneObject> m_ascendTab, m_descendTab;
};
const Register<UILeagueHelp> type;

}  // namespace
