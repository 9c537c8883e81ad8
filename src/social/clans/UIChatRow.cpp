// One line of the chat. It picks the face for its kind, takes that face's height, and answers its buttons.
#include "social/clans/ClanScreens.h"
#include "social/clans/UIChatMessage.h"
#include "social/clans/UIChatScroller.h"

using namespace ClanScreens;

namespace {

class UIChatRow final : public ScrollerRow<std::shared_ptr<ChatMessageData>> {
 public:
  void Show(const std::shared_ptr<ChatMessageData>& message, bool) override {
    if (!m_data) m_originalHeight = Owner()->size.y;
    m_data = message;
    m_isPlayerMessage = Gateway() && Gateway()->IsPlayer(message->sourceId);
    Refresh();
  }

  bool IsHighlighted() const override { return m_isPlayerMessage; }

  void Refresh() {
    const auto shown = View();
    for (auto& view :
         {m_defaultMessage, m_playerMessage, m_systemMessage, m_lifeRequest, m_playerRequest, m_joinRequest})
      if (view != shown) view->Owner()->SetActive(false);
    const bool grows = !shown || m_data->type == ChatMessageType::BasicMessage;
    Owner()->size.y = (grows ? m_originalHeight : 0) + (shown ? shown->Init(*m_data) : 0);
  }

  void OnHelpButton() {
    if (!Gateway() || isWaiting) return;
    auto onReply = [this, request = m_data, isLast = m_data->value2 >= m_data->value1 - 1](bool success) {
      const bool isFull = request->value2 >= request->value1;
      OnReply(success || isFull);
      if (!success && isFull) UIOverlay::ShowFloatingText("CLAN_HELPED_BY_OTHERS");
      if (success ? isLast : isFull)
        Owner()->GetInParents<UIChatScroller>()->CheckForFinalDonation(request->targetId);
    };
    Wait();
    Gateway()->DonateLife(m_data->targetId, m_data->id, m_data->extraId, {*this, onReply});
  }

  void OnJoinRequestYesButton() { AnswerJoinRequest(true); }
  void OnJoinRequestNoButton() { AnswerJoinRequest(false); }

  void Bind(Fields& f) override {
    f("m_defaultMessage", m_defaultMessage)("m_playerMessage", m_playerMessage);
    f("m_systemMessage", m_systemMessage)("m_lifeRequest", m_lifeRequest);
    f("m_playerRequest", m_playerRequest)("m_joinRequest", m_joinRequest);
    f("OnHelpButton", &UIChatRow::OnHelpButton)("OnJoinRequestYesButton", &UIChatRow::OnJoinRequestYesButton);
    f("OnJoinRequestNoButton", &UIChatRow::OnJoinRequestNoButton);
  }

 private:
  Ref<UIChatMessage> View() const {
    using enum ChatMessageType;
    switch (m_data->type) {
      case BasicMessage: return m_isPlayerMessage ? m_playerMessage : m_defaultMessage;
      case ResourceRequest: return m_isPlayerMessage ? m_playerRequest : m_lifeRequest;
      case JoinRequest: return m_joinRequest;
      case PlayerJoined:
      case PlayerLeft:
      case PlayerKicked: return m_systemMessage;
      default: return {};
    }
  }

  void AnswerJoinRequest(bool welcome) {
    if (!Gateway() || isWaiting) return;
    Wait();
    Gateway()->ProcessJoinClanRequest(m_data->targetId, welcome, m_data->id, {*this, &UIChatRow::OnReply});
  }

  void Wait() {
    StackableWindow::ClickSound();
    isWaiting = true;
  }

  void OnReply(bool success) {
    isWaiting = false;
    if (!success) UIOverlay::ShowGenericServerError();
  }

  Ref<UIChatMessage> m_defaultMessage, m_playerMessage, m_systemMessage;
  Ref<UIChatMessage> m_lifeRequest, m_playerRequest, m_joinRequest;
  std::shared_ptr<ChatMessageData> m_data;
  bool m_isPlayerMessage = false;
  bool isWaiting = false;  // for the answer to one of its buttons
  float m_originalHeight = 0;
};
const Register<UIChatRow> type;

}  // namespace
