// One of the faces that a line of the chat can have: a bubble, a note about a member, a request. Every label,
// bar and button may be missing from its template.
#pragma once

#include "engine/Scene.h"
#include "hosted/ChatMessageData.h"

class CanvasGroup;
class Image;
class Text;
class UITooltip;

class UIChatMessage final : public Component {
 public:
  static constexpr int MAX_LINES = 10;

  // Shows itself. Gives its height; for a written message, the height of the lines after the first.
  float Init(const ChatMessageData& data);
  void ShowTime();  // how long ago that was by now
  static std::string GetTimeAgoString(std::int64_t milliseconds);
  void Bind(Fields& f) override;

 private:
  float ShowMessage(const std::string& message);
  void FitWidth();

  Ref<Text> m_playerName, m_timeAgoText, m_messageBody;
  Ref<Image> m_fillBar;
  Ref<Text> fillText;  // "2 / 5"
  Ref<CanvasGroup> m_actionButtonGroup;
  Ref<UITooltip> m_tooltip;
  float widestLine = 4.64f;  // of a written message
  bool standsRight = false;
  std::int64_t timestamp = 0;
};
