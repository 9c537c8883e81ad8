// The system's clipboard, for text. A game without a window has one of its own. Main thread.
#pragma once

#include <string>

namespace Clipboard {
bool Set(const std::string& text);
std::string Get();
}  // namespace Clipboard
