#include "social/facebook/FacebookListWindow.h"

#include "data/DataManager.h"
#include "engine/Widgets.h"
#include "fx/AtlasGUI2.h"
#include "fx/FxLanguage.h"
#include "fx/Sounds.h"
#include "fx/WindowFx.h"
#include "shell/TabConnectAlt.h"
#include "shell/UIOverlay.h"
#include "social/facebook/LifeRequests.h"

static const Register<FacebookListWindow> windowType;
static const Register<TabFacebookListThumbnail> rowType;

namespace {

SpriteRef Tick(bool ticked) {
  return ticked ? AtlasGUI2::state.sprGreenCheckedButton : AtlasGUI2::state.sprBlueButton;
}

void TickSound() {
  if (Sounds::Instance) Sounds::Instance->Play_Click_Tic();
}

}  // namespace

// ---- A row

void TabFacebookListThumbnail::Bind(Fields& f) {
  FriendRow::Bind(f);
  f("ticIm", ticIm)("OnClick", &TabFacebookListThumbnail::OnClick);
}

void TabFacebookListThumbnail::SetSelected(bool selected, bool playSound) {
  isSelected = selected;
  ticIm->sprite = Tick(selected);
  if (playSound) TickSound();
}

void TabFacebookListThumbnail::OnClick() {
  SetSelected(!isSelected, true);
  Owner()->GetInParents<FacebookListWindow>()->CheckSelectedAll();
}

// ---- The window

void FacebookListWindow::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("table", table)("titleTx", titleTx)("sendTx", sendTx)("fbSend24Ob", fbSend24Ob)("buttonSend", buttonSend);
  f("noFriendsOb", noFriendsOb)("selectAllOb", selectAllOb)("selectAllPump", selectAllPump)("selectAllIm",
                                                                                            selectAllIm);
  f("SelectAll", &FacebookListWindow::SelectAll)("Send", &FacebookListWindow::Send);
}

void FacebookListWindow::Open(FacebookListType listType, float pause) {
  if (!LifeRequests::CanOpen()) return;
  type = listType;
  Enter(pause);
  titleTx->SetTagText(type == FacebookListType::SEND_LIVES ? "BUTTON_SEND_LIVES" : "BUTTON_ASKFOR_LIVES");
  CreateTable();
}

void FacebookListWindow::CreateTable() {
  const bool gives = type == FacebookListType::SEND_LIVES;
  table->Clear();
  thumbnails.clear();
  for (auto& profile : DataManager::Instance()->friends) {
    if (gives && !LifeRequests::MaySend(profile->userID)) continue;
    thumbnails.push_back(table->Add(profile).As<TabFacebookListThumbnail>());
    thumbnails.back()->SetSelected(true, false);
  }
  CheckSelectedAll();
  buttonSend->interactable = true;
  const bool friendless = DataManager::Instance()->friends.empty();
  noFriendsOb->SetActive(friendless);
  fbSend24Ob->SetActive(thumbnails.empty() && !friendless);
  selectAllOb->SetActive(!thumbnails.empty());
  sendTx->SetTagText(thumbnails.empty() ? "OKAY" : gives ? "FRIENDS_SEND" : "FRIENDS_ASK");
}

void FacebookListWindow::CheckSelectedAll() {
  selectedAll = std::ranges::all_of(thumbnails, [](auto& row) { return row->isSelected; });
  selectAllIm->sprite = Tick(selectedAll);
}

void FacebookListWindow::SelectAll() {
  selectedAll = !selectedAll;
  selectAllIm->sprite = Tick(selectedAll);
  selectAllPump->Init();
  TickSound();
  for (auto& row : thumbnails) row->SetSelected(selectedAll, false);
}

void FacebookListWindow::Send() {
  if (!IsOpen()) return;
  ClickSound();
  buttonSend->interactable = someSent = false;
  SendChunkOfFriends();
}

void FacebookListWindow::SendChunkOfFriends() {
  std::vector<std::string> ids;
  if (TabConnectAlt::InternetIsAvailable(true))
    for (auto& row : thumbnails)
      if (ids.size() < LifeRequests::Chunk && std::exchange(row->isSelected, false))
        ids.push_back(row->FriendId());
  if (ids.empty()) return EndSending();
  LifeRequests::Send(type == FacebookListType::SEND_LIVES ? AppRequestAction::SEND : AppRequestAction::ASKFOR,
                     std::move(ids), {*this, [this](bool sent) {
                                        someSent |= sent;
                                        sent ? SendChunkOfFriends() : EndSending();
                                      }});
}

void FacebookListWindow::EndSending() {
  LifeRequests::EndSending();
  Leave();
  if (someSent)
    UIOverlay::ShowFloatingText(type == FacebookListType::SEND_LIVES ? "FRIENDS_GIFTS_SENT" : "REQUEST_SENT");
}
