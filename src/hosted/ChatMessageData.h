// One line of a clan's chat: what a member wrote, or a command that the backend wrote, such as
// "#ACTION:REQUEST_Mia_17_LIVES_5". The gateway's lists and the screen's share the records.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

enum class ChatMessageType {
  None,
  BasicMessage,
  JoinRequest,
  PlayerJoined,
  PlayerLeft,
  PlayerKicked,
  ResourceRequest,
  ResourceDonation,
  DeleteCommand,
};

struct ChatMessageData {
  static constexpr std::string_view ACTION_KEY = "#ACTION:";
  static constexpr int LongestMessage = 300;  // characters; the backend refuses more

  void Init(const std::string& messageStr);  // needs the id
  static ChatMessageType StringToMessageType(std::string_view typeStr);
  static int GetRequiredLength(ChatMessageType type);
  void ParseParts(ChatMessageType messageType, const std::vector<std::string>& parts);
  static std::string WithoutActionKey(std::string text);

  std::string id, clanId;
  ChatMessageType type = ChatMessageType::None;
  std::string message;
  std::string sourceId, sourceName;  // who wrote it, or who asks
  std::string targetId, targetName;  // the player, request or line that it is about
  std::string extraId;               // of a request for lives: the line of the latest donation
  // A request: lives asked for, and given so far. A donation: the request's total, the donor's count and
  // limit.
  int value1 = 0, value2 = 0, value3 = 0;
  bool canUse = true;          // the player may answer or give
  std::int64_t timestamp = 0;  // milliseconds since 1970 UTC
};

using ChatMessages = std::vector<std::shared_ptr<ChatMessageData>>;
