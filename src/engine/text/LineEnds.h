// Where a line of text may end. Japanese has no spaces, yet reads badly when a line ends inside a word: its
// phrases are told from the change of scripts, or from the text's own marks (U+200B) where it has any.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

enum class LineEnd : std::uint8_t { NEVER, IN_PHRASE, GOOD };

std::vector<LineEnd> LineEndsOf(std::u32string_view letters);  // after each of them

constexpr char32_t BreakMark = 0x200b;
inline bool IsSpace(char32_t c) { return c == ' ' || c == 0x3000 || c == BreakMark; }
