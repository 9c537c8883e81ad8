#include "hosted/ChatMessageData.h"

#include <charconv>

using enum ChatMessageType;

namespace {

constexpr struct {
  std::string_view word;
  ChatMessageType type;
  int parts;  // with the word
} Commands[] = {
    {"JOINREQUEST", JoinRequest, 4}, {"JOINED", PlayerJoined, 2},     {"LEFT", PlayerLeft, 2},
    {"KICKED", PlayerKicked, 2},     {"REQUEST", ResourceRequest, 5}, {"DONATION", ResourceDonation, 5},
    {"DELETE", DeleteCommand, 2},
};

int Number(const std::string& text) {
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() ? number : 0;
}

}  // namespace

// Taking one out can join the halves of another: "#ACT#ACTION:ION:".
std::string ChatMessageData::WithoutActionKey(std::string text) {
  for (std::size_t at; (at = text.find(ACTION_KEY)) != text.npos;) text.erase(at, ACTION_KEY.size());
  return text;
}

ChatMessageType ChatMessageData::StringToMessageType(std::string_view typeStr) {
  for (auto& command : Commands)
    if (command.word == typeStr) return command.type;
  return None;
}

int ChatMessageData::GetRequiredLength(ChatMessageType type) {
  for (auto& command : Commands)
    if (command.type == type) return command.parts;
  return 1;
}

void ChatMessageData::Init(const std::string& messageStr) {
  if (id.empty()) return;
  message = messageStr;
  type = BasicMessage;
  if (message.find(ACTION_KEY) == message.npos) return;

  std::vector<std::string> parts(1);
  for (char c : message) {
    if (c == '_')
      parts.emplace_back();
    else
      parts.back() += c;
  }
  type = StringToMessageType(WithoutActionKey(parts[0]));
  if (int(parts.size()) < GetRequiredLength(type)) type = None;
  ParseParts(type, parts);
}

void ChatMessageData::ParseParts(ChatMessageType messageType, const std::vector<std::string>& parts) {
  if (int(parts.size()) < GetRequiredLength(messageType)) return;
  switch (messageType) {
    case JoinRequest:
      targetId = sourceId = parts[1];
      targetName = sourceName = parts[2];
      value1 = Number(parts[3]);
      break;
    case PlayerJoined:
    case PlayerLeft:
    case PlayerKicked: targetName = parts[1]; break;
    case ResourceRequest:
      sourceName = parts[1];
      targetId = parts[2];
      targetName = parts[3];
      value1 = Number(parts[4]);
      break;
    case ResourceDonation:
      targetId = parts[1];
      value1 = Number(parts[2]);
      value2 = Number(parts[3]);
      value3 = Number(parts[4]);
      break;
    case DeleteCommand: targetId = parts[1]; break;
    case None:
    case BasicMessage: break;
  }
}
