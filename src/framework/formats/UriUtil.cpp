/*
 * Percent-encodes bytes for use in addresses and form bodies.
 */
#include "framework/UriUtil.h"

#include <fmt/core.h>

#include <cstdint>

// Works by byte, so "é" in UTF-8 becomes %C3%A9. A real plus sign becomes %2B, which keeps it
// apart from a form's space.
std::string UriUtil::Encode(std::string_view data, bool isFormData) {
  std::string text;
  for (char c : data) {
    const bool plain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') ||
                       c == '-' || c == '.' || c == '_' || c == '~';
    if (plain)
      text += c;
    else if (c == ' ' && isFormData)
      text += '+';
    else
      text += fmt::format("%{:02X}", std::uint8_t(c));
  }
  return text;
}
