// A row of a ranked list with a friend's picture or a clan's badge, the clan's name under the player's, and
// an option that leads to that clan. Its template is content/Social/SocialRow.xml.
#pragma once

#include "framework/ServiceLocator.h"
#include "social/UILeaderboardRow.h"

class IFacebookManager;

struct UISocialRowState {
  bool m_hideTeams = true;  // no badges and no options in any row, until a clan tournament was looked at
};

class UISocialRow : public UILeaderboardRow {
 public:
  static inline UISocialRowState shared;

  void Show(const LeaderboardRowData& data, bool isResults) override;
  void OpenRowOptions(bool state, const PopupArgs& args) override;
  void OnVisitButton();

  void Bind(Fields& f) override;

 private:
  bool ShowsTeam(const LeaderboardRowData& data) const;
  void ShowTeam(const LeaderboardRowData& data);
  void ShowPicture(const LeaderboardRowData& data);
  void ShowNames(const LeaderboardRowData& data);
  void SetNameSize();

  Ref<SceneObject> m_imageRoot, m_teamRoot;
  Ref<Image> m_facebookImage, m_teamIcon, m_teamBkg;
  PopupName m_parentType = PopupName::NONE;  // the popup that the row lives in
  float nameWidth = 16;                      // without picture and cups, which take their widths from it
  float m_cupsWidth = 5.6f, m_iconWidth = 3;
  std::string m_loadedId;  // whose picture was asked for last
  std::string m_clanId;
  LazySLV<IFacebookManager> _facebookManager;
};
