// What the country's board is called: each country by its own name, whatever the game's language.
#pragma once

#include <string_view>

std::string_view CountryName(std::string_view code);  // two capitals; empty for one that isn't listed
