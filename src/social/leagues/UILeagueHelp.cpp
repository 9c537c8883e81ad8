// Explains the player's league: its first three prizes, and the ways up and down. The star tournament's window
// opens it, and its cross leads back there.
#include "engine/Text.h"
#include "fx/FxLanguage.h"
#include "shell/PopupManager.h"
#include "social/GameSparksManager.h"

namespace {

class UILeagueHelp final : public UIPopupWindow {
 public:
  void Open(float delay, const PopupArgs& args) override {
    UIPopupWindow::Open(delay, args);
    const auto gateway = GameSparksManager::Instance();
    if (!gateway || gateway->ServerRules().LeagueCount() == 0) return;
    const LeagueData& league = gateway->League();
    if (auto sprite = league.Sprite()) m_trophyImage->sprite = sprite;
    m_trophyImage->color = league.Tint();
    m_leagueName->SetTagText(league.NameKey());
    int rank = 1;
    for (auto& label : {m_amountReward1, m_amountReward2, m_amountReward3})
      label->text = std::to_string(league.GetRewardForRank(rank++));
    const int index = gateway->LeagueIndex();
    m_ascendTab->SetActive(index == 0 || index != gateway->ServerRules().LeagueCount() - 1);
    m_descendTab->SetActive(index != 0);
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
  Ref<Image> m_trophyImage;
  Ref<FxLanguage> m_leagueName;
  Ref<Text> m_amountReward1, m_amountReward2, m_amountReward3;
  Ref<SceneObject> m_ascendTab, m_descendTab;
};
const Register<UILeagueHelp> type;

}  // namespace
