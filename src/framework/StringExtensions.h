// Small things about texts: blanks, the case of A to Z, a hash that lasts, UTF-16 as bytes. Characters beyond
// ASCII: see Unicode.h. Any thread.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace StringExtensions {
// With exactly one "/" between them.
std::string CombineUriToString(std::string_view baseUri, std::string_view relativeUrl);
// The same on every run and device; stored files hold it.
std::int32_t GetPersistentHash(std::string_view text);

std::string_view Trimmed(std::string_view text);
inline bool IsBlank(std::string_view text) { return Trimmed(text).empty(); }
std::string Lower(std::string_view text);  // of A to Z
inline bool SameIgnoringCase(std::string_view a, std::string_view b) { return Lower(a) == Lower(b); }

// Between UTF-8 and the bytes of UTF-16, the low one first.
std::string ToUtf16Bytes(std::string_view utf8);
std::string FromUtf16Bytes(std::string_view bytes);
}  // namespace StringExtensions
