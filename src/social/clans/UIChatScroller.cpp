#include "social/clans/UIChatScroller.h"

#include "data/state/LivesState.h"
#include "engine/Time.h"
#include "engine/Widgets.h"
#include "framework/Unicode.h"
#include "shell/DragContainer.h"
#include "shell/UITooltip.h"
#include "social/clans/ClanScreens.h"
#include "social/clans/UIChatMessage.h"
#include "social/clans/UIClanRow.h"

using namespace ClanScreens;

static const Register<UIChatScroller> type;

void UIChatScroller::Bind(Fields& f) {
  using T = UIChatScroller;
  UITemplateScroller::Bind(f);
  f("m_details", m_details)("m_hiddenInput", m_hiddenInput)("composer", composer)("sendButton", sendButton);
  f("m_requestButtonGroup", m_requestButtonGroup)("m_requestTooltip", m_requestTooltip);
  f("emptyNote", emptyNote)("OnRequestLivesButton", &T::OnRequestLivesButton);
  f("OnChatButton", &T::OnChatButton)("OnSendButton", &T::DelaySendChat);
  f("OnChatCancelButton", &T::OnChatCancelButton);
  f("noAnswer", noAnswer)("OnTryAgainButton", &T::OnTryAgainButton);
}

void UIChatScroller::OnCreate() {
  UITemplateScroller::OnCreate();
  m_hiddenInput->limit = ChatMessageData::LongestMessage;
  m_hiddenInput->onEnd.Add(*this, &UIChatScroller::OnChatEndEdit);
  m_hiddenInput->onCancel.Add(*this, &UIChatScroller::OnChatCancelButton);
}

void UIChatScroller::Open(float delay, const PopupArgs& args) {
  const ClanRef clan = args.Or(OwnClan());
  if (clan && std::exchange(clanId, clan->id) != clan->id) {
    m_messages.clear();
    unsent.clear();
  }
  if (Gateway() && !IsOpen()) {
    Gateway()->OnChat.Add(*this, &UIChatScroller::GetMessages);
    Gateway()->OnClanChanged.Add(*this, &UIChatScroller::OnClanChanged);
  }
  emptyNote->SetActive(false);
  noAnswer->SetActive(false);
  m_isOpening = true;
  UITemplateScroller::Open(delay, args);
  m_details->Show(clan);
  StartRoutine(After(FetchDelay, &UIChatScroller::GetMessages));
  CheckRequestButtonState();
}

void UIChatScroller::Close() {
  if (!IsOpen()) return;
  if (sending.Running()) DelaySendChat();
  OnChatCancelButton();
  if (const auto gateway = Gateway()) {
    gateway->OnChat.RemoveOwner(*this);
    gateway->OnClanChanged.RemoveOwner(*this);
    if (!m_isOpening) gateway->ModifyLastMessageSeen();  // what was read here is no news next time
  }
  UITemplateScroller::Close();
}

bool UIChatScroller::HasNews() const {
  return OwnClan() && (Gateway()->ActionMessageCount() > 0 || Gateway()->HasUnseenChat());
}

// The heart on the map's button leads here, too.
bool UIChatScroller::IsWorthOpening() const { return HasNews() || MayAskForLives(); }

Routine UIChatScroller::After(float seconds, void (UIChatScroller::*call)()) {
  co_await Seconds(seconds);
  (this->*call)();
}

void UIChatScroller::OnUpdate() {
  if (m_isEditingChat && TouchedElsewhere()) OnChatCancelButton();
  if (Time::Real() < m_nextCheck) return;
  m_nextCheck = Time::Real() + 1;
  CheckRequestButtonState();
  ShowTimes();
}

// ---- Lines

void UIChatScroller::GetMessages() {
  if (Gateway()) Gateway()->GetClanChat({*this, &UIChatScroller::ChatCallback});
}

void UIChatScroller::OnTryAgainButton() {
  ClickSound();
  GetMessages();
}

// The clan is also read after a lost connection, in which lines may have been missed.
void UIChatScroller::OnClanChanged() {
  m_details->Show(OwnClan());
  GetMessages();
}

void UIChatScroller::ChatCallback(const ChatMessages& messages, bool success) {
  if (!IsOpen()) return;
  noAnswer->SetActive(!success && m_messages.empty());
  if (!success) return;
  ShowKeepingPlace(messages);
  m_isOpening = false;
  if (Time::Real() <= m_nextModifyDate) return;
  m_nextModifyDate = Time::Real() + MODIFY_DELTA;
  Gateway()->ModifyLastMessageSeen();
}

// A full chat loses its oldest line with every new one. The line that is being read stays where it is.
void UIChatScroller::ShowKeepingPlace(ChatMessages messages) {
  auto height = [this](std::ptrdiff_t line) {
    return m_rows.at(std::size_t(line))->RowObject()->WorldPosition().y;
  };
  const float upperEdge = m_dragRect->Owner()->WorldArea().max.y;
  const bool follows = FollowsTheEnd();
  std::ptrdiff_t after = -1;
  float before = 0;
  for (std::ptrdiff_t line = 0; line < std::ssize(m_messages) && after < 0; line++) {
    const auto kept = std::ranges::find(messages, m_messages[std::size_t(line)]->id, &ChatMessageData::id);
    before = height(line);
    if (before < upperEdge && kept != messages.end()) after = kept - messages.begin();
  }
  m_messages = std::move(messages);
  emptyNote->SetActive(m_messages.empty());
  Refresh();
  if (follows || after < 0) return;
  m_templateObj->Parent()->position.y += before - height(after);
  m_dragRect->ClampContainer();
}

// Who reads older lines is not pulled down by new ones.
bool UIChatScroller::FollowsTheEnd() const {
  const float place = m_dragRect->NormalizedPosition();
  return m_isOpening || (1 - place) * m_dragRect->LimitSize() < 2 || place > 0.95f;
}

void UIChatScroller::Refresh() {
  const bool follows = FollowsTheEnd();
  UITemplateScroller::Refresh();
  if (follows && m_messages.size() > 1) m_dragRect->SnapToBottom();
}

void UIChatScroller::ShowTimes() {
  for (auto& line : m_dragRect->Owner()->GetAllInChildren<UIChatMessage>()) line->ShowTime();
}

// ---- Lives

void UIChatScroller::CheckRequestButtonState() {
  if (!Gateway()) return;
  const bool allowed = MayAskForLives();
  SetUsable(m_requestButtonGroup, allowed, 0.2f);
  m_requestTooltip->Key = livesState.lives > Gateway()->ServerRules().MaxLives() ? "TOO_MANY_LIVES" : "";
  m_requestTooltip->SetActive(!allowed);
}

void UIChatScroller::OnRequestLivesButton() {
  if (isAsking || !MayAskForLives()) return;
  ClickSound();
  isAsking = true;
  m_dragRect->SnapToBottom();
  Gateway()->RequestLives({*this, [this](bool success) {
                             isAsking = false;
                             if (!success) UIOverlay::ShowGenericServerError();
                           }});
}

void UIChatScroller::CheckForFinalDonation(const std::string& requestId) {
  const auto found = std::ranges::find_if(m_messages, [&](auto& line) {
    return line->type == ChatMessageType::ResourceRequest && line->targetId == requestId;
  });
  if (found == m_messages.end() || (*found)->value2 < (*found)->value1 - 1) return;
  (*found)->value2 = (*found)->value1;
  m_messages.erase(found);
  Gateway()->ForceRefreshChat();
  Refresh();
}

// ---- Writing

void UIChatScroller::OnChatButton() {
  ClickSound();
  if (std::exchange(m_isEditingChat, true)) return;
  ShowComposer(true);
  m_hiddenInput->value = std::exchange(unsent, {});
  m_hiddenInput->Focus();
}

// The lines move up for it: the newest is the one that is being answered.
void UIChatScroller::ShowComposer(bool shown) {
  constexpr float Rise = 1.25f;
  const bool follows = FollowsTheEnd();
  const float rise = shown ? Rise : -Rise;
  const auto frame = m_dragRect->Owner()->Parent();
  composer->SetActive(shown);
  frame->size.y -= rise;
  frame->position.y += rise / 2;
  m_dragRect->Resize();
  if (follows) m_dragRect->SnapToBottom();
}

bool UIChatScroller::TouchedElsewhere() const {
  return std::ranges::any_of(Input::Touches(), [this](const Touch& touch) {
    return touch.phase == TouchPhase::BEGAN && !sendButton->WorldArea().Contains(touch.world) &&
           !m_hiddenInput->Owner()->WorldArea().Contains(touch.world);
  });
}

// A touch within the delay takes the message back.
void UIChatScroller::OnChatEndEdit(const std::string& text) {
  sending.Stop();
  if (IsBlank(text)) return OnChatCancelButton();
  sending = StartRoutine(After(SendDelay, &UIChatScroller::DelaySendChat));
}

void UIChatScroller::DelaySendChat() {
  const std::string text = m_hiddenInput->value;
  if (Gateway() && !IsBlank(text)) {
    Gateway()->SendClanChat(text, {*this, [this, text](bool success) {
                                     if (success) return;
                                     unsent = text;
                                     UIOverlay::ShowGenericServerError();
                                   }});
    m_dragRect->SnapToBottom();
  }
  OnChatCancelButton();
}

void UIChatScroller::OnChatCancelButton() {
  if (!std::exchange(m_isEditingChat, false)) return;
  sending.Stop();
  ShowComposer(false);
  m_hiddenInput->value.clear();
}
