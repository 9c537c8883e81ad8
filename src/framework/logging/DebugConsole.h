// Lines for people: on stderr and, when a file is set, in that file. It starts anew at a size cap; the part
// before is kept beside it as "NAME.old".
//   07:15:02.031 warning  no sprite for heart2
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

enum class DebugLogType;

namespace DebugConsole {
void Write(DebugLogType type, std::string_view text);  // any thread
void SetFile(const std::string& file, std::size_t cap = 1 << 20);
// Takes the place of stderr, for tests; empty puts it back.
void SetScreen(void (*write)(std::string_view line));
}  // namespace DebugConsole
