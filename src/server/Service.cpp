#include "server/Service.h"

#include <fmt/format.h>

#include "framework/Unicode.h"

namespace server {

Refusal Error(int status, JsonValue code, std::string_view message) {
  return {status, JsonValue::Object({{"code", std::move(code)}, {"message", message}, {"incidentId", ""}})};
}

Refusal GivenToAnotherDevice() { return Error(409, 1'302'884'713, "another device has it"); }

std::string PictureUrl(const Call& c, std::string_view name) {
  return fmt::format("{}/pictures/{}.png", c.url, name);
}

std::string Written(const JsonValue& text, std::size_t most) {
  std::string words = text.Text();
  std::replace_if(
      words.begin(), words.end(), [](unsigned char c) { return c < ' ' || c == 0x7f; }, ' ');
  std::size_t characters = 0;
  for (std::size_t at = 0; at < words.size(); characters++) NextCharacter(words, at);
  if (IsBlank(words) || characters > most || words.find("#ACTION:") != words.npos) throw Refusal(400);
  return words;
}

std::string Key(const JsonValue& text) {
  std::string key = text.Text();
  if (key.empty() || key.size() > 200) throw Refusal(400);
  return key;
}

std::vector<std::string> Listed(const JsonValue& text) {
  std::vector<std::string> parts;
  const std::string all = text.Text();
  for (std::size_t from = 0, to; from < all.size(); from = to + 1) {
    to = std::min(all.find(',', from), all.size());
    if (to > from) parts.push_back(all.substr(from, to - from));
  }
  return parts;
}

}  // namespace server
