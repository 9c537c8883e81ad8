// The leaderboards popup of the map: the world's board and the country's from the contest service, and the
// friends' from their profiles. It reopens on the board that it showed last.
#pragma once

#include <optional>

#include "events/IContestService.h"
#include "framework/ServiceLocator.h"
#include "social/UILeaderboard.h"

class Button;
class FxLanguage;
class FxPopInOut;
class IFacebookService;
class IInternetConnectivity;
class Toggle;

class UIGlobalLeaderboard final : public UILeaderboard {
 public:
  void Open(float delay = 0, const PopupArgs& args = {}) override;
  void Close() override;
  void SetLeaderboardData(const LeaderboardRows& list, bool success) override;

  // ---- Buttons
  void OnTabChanged(const std::string& tabId);  // "PLAYERS" or "FRIENDS"
  void OnCountryToggle(bool byCountry);
  void OnTryAgainButton();
  void OnFacebookButton();
  void ShareLeaderboards();

  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  enum class DisplayContentState { Empty, Leaderboard, ConnectionError, ComingSoon };
  using Rows = std::optional<LeaderboardRows>;  // none: failed
  static constexpr int MAX_ROWS = 50, MAX_PLAYER_USER_WINDOW = 1;

  void Choose(const std::string& tag);
  void GetLeaderboardByTag(std::string tag);
  LeaderboardRows GetFriendLeaderboard();
  void GetTopLeaderboard(const std::string& tag);
  void GetTopUsers(const std::string& runId);
  void GetUsersAroundPlayer(const std::string& runId, LeaderboardRows top);
  void HandOver(LeaderboardRows list, bool success) {
    m_leaderboardWaitingForDisplay.emplace(std::move(list), success);
  }
  void Fail(const std::string& why);

  void ShowChoice();
  void ShowSpinwheel(bool active);
  void SetUIContent(DisplayContentState state);
  void SetCountryText();
  bool HideDockableRow() const override;
  bool IsLoggedInToFacebook();

  Ref<FxPopInOut> m_fxPopInOut;
  Ref<FxLanguage> countryTx, errorTx;
  Ref<SceneObject> m_leaderboardRoot, m_connectionError, m_comingSoon, m_facebookLogin;
  Ref<SceneObject> m_worldToggleRoot, m_friendsDetails;
  Ref<Toggle> playersTab, friendsTab, worldToggle, countryToggle;
  Ref<Button> shareButton;
  LazySLV<IContestService> _contestService;
  LazySLV<IInternetConnectivity> _internetConnectivity;
  LazySLV<IFacebookService> _facebookService;

  std::optional<Tracked> request;  // owns the callbacks for the board asked for last: those of others end
  std::optional<std::pair<LeaderboardRows, bool>> m_leaderboardWaitingForDisplay;
  std::string m_currentTag = "GLOBAL";
  bool m_isUsingCountry = false, forceReducedUI = false;
  int m_rank = 0;
};
