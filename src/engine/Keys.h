// The keyboard, for short cuts. Keys go by the names printed on them: "C", "F1". What is typed into an input
// field is no key press here.
#pragma once

#include <string_view>

namespace Input {
bool KeyPressed(std::string_view key);  // it went down in this frame
}
