// The requests of friends, as they stand under "sms" of the friends document. One button takes all lives that
// were sent and answers all who ask; two more lead to the list of friends.
#pragma once

#include "social/TabFacebookList.h"
#include "social/TabFacebookNotifications.h"
#include "social/facebook/FriendTable.h"

class TabFacebookNotificationsThumbnail final : public FriendRow {
 public:
  void Init(const std::string& kind, const std::string& friendName);
  void Bind(Fields& f) override;

  std::string request;  // "send" or "askfor"

 private:
  Ref<Image> life;
  Ref<SceneObject> askOb;  // in its place
  Ref<FxLanguage> labelTx, infoTx;
};

class FacebookRequestsWindow final : public TabFacebookNotifications {
 public:
  void Open() override;
  void Accept();
  void OpenList(FacebookListType listType);
  void CloseX() override;

  void OnCreate() override { Instance.Claim(*this); }
  void Bind(Fields& f) override;

 private:
  void CreateTable();
  void TakeLives();
  void SendChunkOfFriends();
  void CloseWithLoader();

  Ref<FriendTable> table;
  std::vector<Ref<TabFacebookNotificationsThumbnail>> thumbnails;
  Ref<SceneObject> nomessagesOb, acceptOb;
  std::vector<std::string> askers;  // who are still to be answered
  bool answering = false;
};
