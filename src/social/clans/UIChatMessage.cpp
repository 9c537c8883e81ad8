#include "social/clans/UIChatMessage.h"

#include "framework/Unicode.h"
#include "hosted/GameSparksExtensionMethods.h"
#include "shell/UITooltip.h"
#include "social/clans/ClanScreens.h"

using namespace ClanScreens;
using enum ChatMessageType;

static const Register<UIChatMessage> type;

namespace {

// At most `count` characters of UTF-8, ending with a whole letter.
std::string FirstLetters(const std::string& text, int count) {
  std::size_t end = 0;
  char32_t before = 0;
  for (std::size_t at = 0; at < text.size() && count >= 0; count--) {
    const std::size_t start = at;
    const char32_t c = NextCharacter(text, at);
    if (BeginsLetter(std::exchange(before, c), c)) end = start;
  }
  return text.substr(0, end);
}

// Each member keeps one, so that a glance tells who speaks.
Color ColorOf(const std::string& playerId) {
  constexpr std::uint32_t Inks[] = {0x5a2fc0, 0x0f52d8, 0x04731f, 0xc44400, 0xa80022, 0x9a14bd, 0x00767c};
  return Color::Hex(Inks[std::uint32_t(GameSparksExtensionMethods::Hash(playerId)) % std::size(Inks)]);
}

const char* NoteKey(ChatMessageType kind) {
  return kind == PlayerJoined   ? "TEAM_JOINED_MESSAGE"
         : kind == PlayerLeft   ? "TEAM_LEFT_MESSAGE"
         : kind == PlayerKicked ? "TEAM_KICKED_MESSAGE"
                                : nullptr;
}

}  // namespace

void UIChatMessage::Bind(Fields& f) {
  f("m_playerName", m_playerName)("m_timeAgoText", m_timeAgoText)("m_messageBody", m_messageBody);
  f("m_fillBar", m_fillBar)("fillText", fillText)("m_actionButtonGroup", m_actionButtonGroup);
  f("m_tooltip", m_tooltip)("widestLine", widestLine)("standsRight", standsRight);
}

float UIChatMessage::Init(const ChatMessageData& data) {
  Owner()->SetActive(true);
  ShowWritten(m_playerName, data.sourceName);
  if (m_playerName) m_playerName->color = ColorOf(data.sourceId);
  timestamp = data.timestamp;
  ShowTime();
  if (m_fillBar) m_fillBar->fill = data.value1 > 0 ? Clamp01(float(data.value2) / float(data.value1)) : 0;
  ShowWritten(fillText, fmt::format("{} / {}", data.value2, data.value1));
  SetUsable(m_actionButtonGroup, data.canUse);
  if (m_tooltip) m_tooltip->SetActive(!data.canUse);
  if (data.type == BasicMessage) return m_messageBody ? ShowMessage(data.message) : 0;
  if (const char* key = NoteKey(data.type); key && m_messageBody)
    m_messageBody->Get<FxLanguage>()->SetTagTextAndValue(key, InSentence(data.targetName));
  return Owner()->ActualSize().y;
}

void UIChatMessage::ShowTime() {
  if (Gateway()) ShowWritten(m_timeAgoText, GetTimeAgoString(Gateway()->ServerTime() - timestamp));
}

float UIChatMessage::ShowMessage(const std::string& message) {
  constexpr int RoomForDots = 8;  // characters
  Text& body = *m_messageBody;
  ShowWritten(m_messageBody, message);
  body.Owner()->size.x = widestLine;
  body.alignX = body.ReadsFromTheRight() ? AlignX::RIGHT : AlignX::LEFT;
  std::erase(body.text, '\r');  // the label doesn't count these
  if (body.LineCount() > MAX_LINES)
    body.text = FirstLetters(body.text, body.FirstCharacterOfLine(MAX_LINES) - RoomForDots) + "...";
  FitWidth();
  return std::max(0.0f, body.PreferredSize().y - body.fontSize) * body.Owner()->scale.y;
}

// A bubble is as wide as its words, or as its name and time, and keeps to its side.
void UIChatMessage::FitWidth() {
  constexpr float Gap = 0.1f;
  float head = Gap;
  if (m_playerName) head += m_playerName->PreferredSize().x;
  if (m_timeAgoText) head += m_timeAgoText->Owner()->size.x;
  const auto body = m_messageBody->Owner();
  body->size.x = std::min(widestLine, std::max(head, m_messageBody->PreferredSize().x + Gap));
  const float margin = body->position.x;
  const float free = Owner()->Parent()->ActualSize().x - body->size.x - 2 * margin;
  Owner()->size.x = -free;
  Owner()->position.x = standsRight ? free / 2 : -free / 2;
}

std::string UIChatMessage::GetTimeAgoString(std::int64_t milliseconds) {
  const std::int64_t all = milliseconds / 1000;
  const std::int64_t days = all / 86400, hours = all / 3600 % 24, minutes = all / 60 % 60, seconds = all % 60;
  auto plural = [](std::int64_t count) { return count > 1 ? "s" : ""; };
  if (days >= 1) return fmt::format("{} day{} ago", days, plural(days));
  if (hours >= 1) return fmt::format("{} hour{} ago", hours, plural(hours));
  if (minutes >= 1) return fmt::format("{} min{} {} s ago", minutes, plural(minutes), seconds);
  return seconds > 10 ? fmt::format("{} s ago", seconds) : "just now";
}
