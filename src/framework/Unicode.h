// Between UTF-8, which the game uses, and UTF-16, which some files and peers use. What is no text becomes
// U+FFFD.
#pragma once

#include <string>
#include <string_view>

inline constexpr char32_t UnknownCharacter = 0xFFFD;

// Reads one character of a UTF-8 text and moves past it; past one byte where none is.
char32_t NextCharacter(std::string_view utf8, std::size_t& at);
// Whether a text may be cut before `c`: accents, vowel signs and skin tones stay with their letter.
bool BeginsLetter(char32_t before, char32_t c);
bool IsBlank(std::string_view utf8);  // spaces of every script, and what leaves no mark

std::u16string ToUtf16(std::string_view utf8);
std::string ToUtf8(std::u16string_view utf16);

std::string ToLower(std::string_view utf8);  // in every script that has capitals
