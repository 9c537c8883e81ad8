// Between UTF-8, which the game uses, and UTF-16, which some files and peers use. What is no text becomes
// U+FFFD.
#pragma once

#include <string>
#include <string_view>

std::u16string ToUtf16(std::string_view utf8);
std::string ToUtf8(std::u16string_view utf16);
