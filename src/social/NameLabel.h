// A friend's name comes from the social network, and may be of any length and hold any character.
#pragma once

#include <string_view>

class FxLanguage;

// Letter for letter, on one line; where the label can't shrink enough it ends early, with "…".
void ShowName(FxLanguage& label, std::string_view name);
