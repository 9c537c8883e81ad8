// The name of a popup, and spelled exactly so, of its file in content/UI. PopupManager opens it.
#pragma once

enum class PopupName {
  NONE = -1,
  UILeaderboards,
  UIJoinTournament,
  UILeagueDetails,
  UISetName,
  UITournament,
  UITournamentInfo,
  UITournamentResults,
  UIClan,
  UIJoinClan,
  UIMyClan,
  UIOverlay,
  UIClanTask,  // these two have no file: they are tabs of UIMyClan
  UIClanTournament,
  UILeagueHelp,
  CoinStore,
  CoinStoreResult,
  GDPR,
  CCPA,
  iOSTrackingPopUp,
  InApp,
  PlokieDashUIComponents,
  PlokieDashTournamentFade,
  DashReward,
  DailyCalendarNew,
  GenericPopUp,
  PiggyBank,
};
