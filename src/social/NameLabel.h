// The name of a friend or of another player comes from outside, and may be of any length and hold any
// character.
#pragma once

#include <string>
#include <string_view>

class FxLanguage;
class Text;

// Letter for letter, on one line; where the label can't shrink enough it ends early, with "…".
void ShowName(FxLanguage& label, std::string_view name);
std::string ShowName(Text& label, std::string_view name);  // gives the label's new text
