// The friends to send lives to or to ask for some, all ticked at first. It sends to those who stay ticked,
// fifty at a time, and closes.
#pragma once

#include "social/TabFacebookList.h"
#include "social/facebook/FriendTable.h"

class Button;
class FxPump;

class TabFacebookListThumbnail final : public FriendRow {
 public:
  void SetSelected(bool selected, bool playSound);
  void OnClick();
  void Bind(Fields& f) override;

  bool isSelected = true;

 private:
  Ref<Image> ticIm;
};

class FacebookListWindow final : public TabFacebookList {
 public:
  void Open(FacebookListType listType, float pause) override;
  void RequestClosing() override {}  // only its own buttons do
  void SelectAll();
  void CheckSelectedAll();
  void Send();

  void OnCreate() override { Instance.Claim(*this); }
  void Bind(Fields& f) override;

 private:
  void CreateTable();
  void SendChunkOfFriends();
  void EndSending();

  FacebookListType type = FacebookListType::SEND_LIVES;
  Ref<FriendTable> table;
  std::vector<Ref<TabFacebookListThumbnail>> thumbnails;
  Ref<FxLanguage> titleTx, sendTx;
  Ref<SceneObject> fbSend24Ob;  // nobody can be sent a life now
  Ref<SceneObject> noFriendsOb, selectAllOb;
  Ref<FxPump> selectAllPump;
  Ref<Image> selectAllIm;
  Ref<Button> buttonSend;
  bool selectedAll = true;
  bool someSent = false;  // since the button was pressed
};
